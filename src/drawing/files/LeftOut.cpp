#include "drawing/files/LeftOut.h"

#include <algorithm>

void LeftOut::Add(std::string_view what) {
  if (std::find(kinds_.begin(), kinds_.end(), what) == kinds_.end()) kinds_.emplace_back(what);
}

std::string LeftOut::Sentence() const {
  if (kinds_.empty()) return {};
  std::string sentence = "Not everything is shown as in the file: ";
  for (std::size_t i = 0; i < kinds_.size(); ++i) {
    if (i > 0) sentence += i + 1 < kinds_.size() ? ", " : " and ";
    sentence += kinds_[i];
  }
  return sentence + ".";
}
