#include "base/Parallel.h"

#include <algorithm>
#include <atomic>
#include <chrono>
#include <condition_variable>
#include <exception>
#include <mutex>
#include <thread>
#include <vector>

#include "base/Watch.h"

void OnAllCores(const std::function<void(int thread)>& work, int most) {
  constexpr std::chrono::milliseconds kLook{50};  // The watcher lives on while this thread waits.
  std::exception_ptr failure;
  std::once_flag failed;
  const auto guarded = [&](const auto& part) {
    try {
      part();
    } catch (...) {
      std::call_once(failed, [&] { failure = std::current_exception(); });
    }
  };
  const int cores = std::clamp(static_cast<int>(std::thread::hardware_concurrency()), 1, most);
  std::mutex mutex;
  std::condition_variable ended;
  int running = cores - 1;
  Watch* const watch = Watch::Current();
  {
    std::vector<std::jthread> others;
    for (int i = 1; i < cores; ++i) {
      others.emplace_back([&, i] {
        const Watch::Scope scope(watch);
        guarded([&] { work(i); });
        const std::lock_guard lock(mutex);
        if (--running == 0) ended.notify_one();
      });
    }
    guarded([&] { work(0); });
    const auto allEnded = [&] { return running == 0; };
    for (std::unique_lock lock(mutex); !ended.wait_for(lock, kLook, allEnded);) {
      lock.unlock();
      guarded(GoOn);
      lock.lock();
    }
  }
  if (failure) std::rethrow_exception(failure);
}

void ForAll(int count, const std::function<void(int index)>& work) {
  // Starting threads takes as long as a little work, so they only join when it goes on.
  constexpr std::chrono::milliseconds kAlone{1};
  const auto start = std::chrono::steady_clock::now();
  std::atomic<int> next = 0;
  while (next < count && std::chrono::steady_clock::now() - start < kAlone) work(next++);
  if (next >= count) return;
  const auto rest = [&](int) {
    for (int i = next++; i < count; i = next++) {
      GoOn();
      work(i);
    }
  };
  OnAllCores(rest, count - next);
}

bool ForAll(int count, const std::function<void(int index)>& work, Progress& progress,
            BarStretch stretch) {
  constexpr int kBatches = 20, kSmallestBatch = 16;
  const int batch = std::max(count / kBatches, kSmallestBatch);
  for (int first = 0; first < count; first += batch) {
    if (!progress.Step(stretch.At(static_cast<double>(first) / count))) return false;
    ForAll(std::min(batch, count - first), [&](int index) { work(first + index); });
  }
  return true;
}
