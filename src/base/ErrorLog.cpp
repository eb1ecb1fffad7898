#include "base/ErrorLog.h"

#include "base/Clock.h"
#include "base/Paths.h"
#include "base/TextFile.h"

void WriteErrorLog(std::string_view text) {
  const LocalTime now = Now();
  AppendText(ProductPath("C:\\Zelk\\log.txt"),
             DateText(now) + "   " + TimeText(now) + "  " + std::string(text) + "\r\n");
}
