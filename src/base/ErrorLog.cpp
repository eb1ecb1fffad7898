#include "base/ErrorLog.h"

#include <fstream>

#include "base/Clock.h"
#include "base/Paths.h"
#include "base/TextFile.h"

void WriteErrorLog(std::string_view text) {
  const LocalTime now = Now();
  const std::string line =
      DateText(now) + "   " + TimeText(now) + "  " + std::string(text) + "\r\n";
  std::ofstream(ProductPath("C:\\Zelk\\log.txt"), std::ios::binary | std::ios::app)
      << Encode(line, Encoding::kCodePage);
}
