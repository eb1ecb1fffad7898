// What of a file can't be shown, told to the user in one sentence.
#pragma once

#include <string>
#include <string_view>
#include <vector>

class LeftOut {
 public:
  void Add(std::string_view what);  // "gradients"; each kind is named once
  std::string Sentence() const;     // empty: everything is there

 private:
  std::vector<std::string> kinds_;
};
