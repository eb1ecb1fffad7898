// Lines of the tables that spreadsheets open.
#pragma once

#include <span>
#include <string>

// Every cell is followed by ";". A cell is put in quotes only when it holds ";", a quote or a line
// break. The line's end is left to the caller.
std::string CsvLine(std::span<const std::string> cells);

// A spreadsheet would run a name from a foreign file that looks like a formula.
std::string AsPlainText(const std::string& name);
