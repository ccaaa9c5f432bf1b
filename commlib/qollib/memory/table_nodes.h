// The nodes of a hash table of fixed capacity: how many there are, and which are in use.
#pragma once

#include <cstdint>

namespace QOL_LIB {

// The smallest size with room for `requested` nodes. Sizes are primes, so that keys
// spread over the buckets; the largest is 4294967291.
uint64_t suggest_node_count(uint64_t requested);

// NodeLists keeps the nodes of a table on two lists, the used and the free ones, inside a
// block of memory. A used node is moved to the front whenever it is touched, so the oldest
// stands at the back.
//
//   lists.move_to_front(NodeLists::kUsed, lists.front(NodeLists::kFree));
//
// The lists are made of node numbers, which another process may have written: one that leads
// out of the block is never followed.
class NodeLists {
 public:
  enum List : int { kUsed = 0, kFree = 1 };
  static constexpr int64_t kNone = -1;

  static constexpr uint64_t alloc_size(uint64_t nodes) { return (nodes + 2) * sizeof(Links); }

  NodeLists(void* place, uint64_t nodes) : links_(static_cast<Links*>(place)), nodes_(nodes) {}

  // Puts all nodes on the free list, 0 first.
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

  // Takes the node from where it is. False, and nothing changes, when the links are damaged.
  [[nodiscard]] bool move_to_front(List list, int64_t node) {
    const int64_t head = place_of(list);
    const auto [next, prev] = links_[node];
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
  // Each list is a ring that starts and ends at a place of its own, behind the last node.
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
