// Measures beside the windows that some of the work paints.
#include <benchmark/benchmark.h>

#include "desk/ToolRun.h"

int main(int argc, char** argv) {
  benchmark::Initialize(&argc, argv);
  return RunBesideWindows(argc, argv, [] {
    benchmark::RunSpecifiedBenchmarks();
    return 0;
  });
}
