/*
 * Checks that suggest_node_count rounds a request up to a table size: 53 stays 53, 54 becomes 97,
 * and ~0 gets the largest size.
 */
#include "commlib/qollib/memory/table_nodes.h"

#include <gtest/gtest.h>

namespace {

TEST(NodeCount, IsTheNextSizeThatFits) {
  const struct {
    uint64_t requested, nodes;
  } kCases[] = {{0, 53},
                {53, 53},
                {54, 97},
                {100000, 101051},
                {3000, 3079},
                {4294967291, 4294967291},
                {~0ull, 4294967291}};
  for (const auto& row : kCases) {
    EXPECT_EQ(QOL_LIB::suggest_node_count(row.requested), row.nodes) << row.requested;
  }
}

}  // namespace
