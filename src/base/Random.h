// The one source of random numbers, so that a test can repeat a run.
#pragma once

#include <cstdint>

int Random(int n);  // 0 to n - 1; 0 when n is 0 (which draws a number too)
double Random();    // from 0 up to, not including, 1
void SeedRandom(std::uint32_t seed);
