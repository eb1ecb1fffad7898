#include "base/Random.h"

#include <random>

namespace {

std::mt19937& Generator() {
  static std::mt19937 generator{std::random_device{}()};
  return generator;
}

}  // namespace

double Random() { return Generator()() / 4294967296.0; }

int Random(int n) { return static_cast<int>(Random() * n); }

void SeedRandom(std::uint32_t seed) { Generator().seed(seed); }
