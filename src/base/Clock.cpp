#include "base/Clock.h"

#include <ctime>

namespace {

std::function<LocalTime()>& Clock() {
  static std::function<LocalTime()> clock;
  return clock;
}

DateForms& Forms() {
  static DateForms forms;
  return forms;
}

std::string TwoDigits(int number) { return (number < 10 ? "0" : "") + std::to_string(number); }

}  // namespace

LocalTime Now() {
  if (Clock()) return Clock()();
  const std::time_t seconds = std::time(nullptr);
  std::tm parts{};
  localtime_r(&seconds, &parts);
  return {parts.tm_year + 1900, parts.tm_mon + 1, parts.tm_mday,
          parts.tm_hour,        parts.tm_min,     parts.tm_sec};
}

void SetClock(std::function<LocalTime()> clock) { Clock() = std::move(clock); }
void SetDateForms(DateForms forms) { Forms() = std::move(forms); }

std::string DateText(const LocalTime& time) {
  if (Forms().date) return Forms().date(time);
  return std::to_string(time.year) + "-" + TwoDigits(time.month) + "-" + TwoDigits(time.day);
}

std::string TimeText(const LocalTime& time) {
  if (Forms().time) return Forms().time(time);
  return TwoDigits(time.hour) + ":" + TwoDigits(time.minute) + ":" + TwoDigits(time.second);
}
