// How often this thread has taken memory from the heap. A test program that asks counts it.
//
//   const int before = allocations();
//   send(packet);
//   EXPECT_EQ(allocations(), before);
#pragma once

int allocations();

// The n-th allocation of this thread from now on throws std::bad_alloc. With 0, none does. Returns
// what was left of the last such order.
int fail_allocation(int n);
