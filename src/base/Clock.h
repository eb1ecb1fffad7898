// Date and time as the user reads them.
#pragma once

#include <functional>
#include <string>

struct LocalTime {
  int year = 2000, month = 1, day = 1, hour = 0, minute = 0, second = 0;
};

LocalTime Now();
void SetClock(std::function<LocalTime()> clock);  // for tests; an empty one is the real clock

std::string DateText(const LocalTime& time);  // the locale's short date
std::string TimeText(const LocalTime& time);  // the locale's long time

struct DateForms {
  std::function<std::string(const LocalTime&)> date, time;
};
void SetDateForms(DateForms forms);  // ui/ takes them from the user's locale
