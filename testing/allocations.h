// How often this thread has taken memory from the heap. A test program that asks counts it.
//
//   const int before = allocations();
//   send(packet);
//   EXPECT_EQ(allocations(), before);
#pragma once

int allocations();
