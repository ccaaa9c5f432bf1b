// The nodes of a hash table of fixed capacity: how many there are, and which are in use.
#pragma once

#include <cstdint>

namespace QOL_LIB {

// Returns the smallest table size that is at least `requested`, or 4294967291 if all sizes are
// smaller. Table sizes are primes, so that keys spread over the buckets.
uint64_t suggest_node_count(uint64_t requested);

// NodeLists keeps the nodes of a table on two lists inside a block of memory: one of the used
// nodes, and one of the free nodes. The table moves a used node to the front whenever it is
// touched, so the oldest one stands at the back.
//
//   lists.move_to_front(NodeLists::kUsed, lists.front(NodeLists::kFree));
//
// Another process may have written the node numbers in the block. No number that leads out of the
// block is ever followed here.
class NodeLists {
 public:
  enum List : int { kUsed = 0, kFree = 1 };
  static constexpr int64_t kNone = -1;

  static constexpr uint64_t alloc_size(uint64_t nodes) { return (nodes + 2) * sizeof(Links); }

  NodeLists(void* place, uint64_t nodes) : links_(static_cast<Links*>(place)), nodes_(nodes) {}

  // Puts all nodes on the free list, with node 0 at the front.
  void clear() {
    const auto nodes = static_cast<int64_t>(nodes_);
    for (int64_t node = 0; node < nodes; ++node) links_[node] = {node + 1, node - 1};
    links_[place_of(kUsed)] = {place_of(kUsed), place_of(kUsed)};
    links_[place_of(kFree)] = {0, nodes - 1};
    links_[0].prev = links_[nodes - 1].next = place_of(kFree);
  }

  // Each returns kNone if the list is empty. Check the number before you use it: a damaged list may
  // name a node that doesn't exist.
  int64_t front(List list) const { return node_or_none(list, links_[place_of(list)].next); }
  int64_t back(List list) const { return node_or_none(list, links_[place_of(list)].prev); }

  // Takes the node out of its list and puts it at the front of `list`, which may be the same one.
  // Returns false, and changes nothing, if the links are damaged.
  [[nodiscard]] bool move_to_front(List list, int64_t node) {
    const int64_t head = place_of(list);
    const auto [next, prev] = links_[node];
    // The front of the list once `node` has been taken out.
    const int64_t front = links_[head].next == node ? next : links_[head].next;
    if (!is_place(next) || !is_place(prev) || !is_place(front)) return false;
    links_[prev].next = next;
    links_[next].prev = prev;
    links_[node] = {front, head};
    links_[front].prev = node;
    links_[head].next = node;
    return true;
  }

 private:
  // Each list is a ring. It starts and ends at an element of links_ that belongs to no node: these
  // two elements stand behind those of the nodes.
  struct Links {
    int64_t next;
    int64_t prev;
  };

  int64_t place_of(List list) const { return static_cast<int64_t>(nodes_) + list; }
  bool is_place(int64_t number) const { return static_cast<uint64_t>(number) < nodes_ + 2; }
  int64_t node_or_none(List list, int64_t number) const {
    return number == place_of(list) ? kNone : number;
  }

  Links* const links_;
  const uint64_t nodes_;
};

}  // namespace QOL_LIB
