/*
 * Tests that a Watch, while it lives, can end work on all cores with WorkStopped once its function
 * returns false.
 */
#include "base/Watch.h"

#include <gtest/gtest.h>

#include <atomic>
#include <chrono>
#include <thread>

#include "base/Parallel.h"

namespace {

void Rest() { std::this_thread::sleep_for(std::chrono::milliseconds(1)); }

TEST(Watch, EndsWorkOnAllCores) {
  const std::thread::id here = std::this_thread::get_id();
  // Needs no atomic, because the function is called on this thread alone.
  int asked = 0;
  std::atomic<int> done = 0;
  const auto work = [&](int) {
    Rest();
    ++done;
  };
  {
    const Watch watch([&] {
      EXPECT_EQ(std::this_thread::get_id(), here);
      return ++asked < 3;
    });
    EXPECT_THROW(ForAll(1'000'000, work), WorkStopped);
    EXPECT_EQ(asked, 3);
  }
  done = 0;
  EXPECT_NO_THROW(ForAll(200, work)) << "nobody watches now";
  EXPECT_EQ(done, 200);
}

TEST(Watch, LooksWhileThisThreadWaitsForTheOthers) {
  int asked = 0;
  const Watch watch([&] { return ++asked < 3; });
  const auto longWork = [&](int thread) {
    // Thread 1 leaves this loop only when GoOn throws, so the waiting thread must go on asking.
    while (thread == 1) {
      Rest();
      GoOn();
    }
  };
  EXPECT_THROW(OnAllCores(longWork), WorkStopped);
}

}  // namespace
