// Counts how often the calling thread takes memory from the heap by `new`. Calls of malloc() aren't
// counted, and neither is `new` for a type with a larger alignment than malloc() gives.
//
//   const int before = allocations();
//   send(packet);
//   EXPECT_EQ(allocations(), before);
#pragma once

// A test program that calls one of these functions gets an `operator new` that counts.
int allocations();

// Makes the n-th allocation of this thread from now on throw std::bad_alloc; 0 takes this back.
// Returns what was left of the last call's `n`, which each allocation makes smaller by 1: it is 0
// once an allocation has failed.
int fail_allocation(int n);
