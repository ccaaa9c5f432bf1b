// Counts how often the calling thread takes memory from the heap.
//
//   const int before = allocations();
//   send(packet);
//   EXPECT_EQ(allocations(), before);
#pragma once

// A test program that calls one of these functions gets an `operator new` that counts.
int allocations();

// Makes the n-th allocation of this thread from now on throw std::bad_alloc; 0 takes this back.
// Returns how many allocations were still to come before the one that the last call chose, or 0 if
// that one has failed.
int fail_allocation(int n);
