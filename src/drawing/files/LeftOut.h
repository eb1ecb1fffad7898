// Collects what can't be shown of a file, and tells it to the user in one sentence.
#pragma once

#include <string>
#include <string_view>
#include <vector>

class LeftOut {
 public:
  void Add(std::string_view what);  // such as "gradients"; each kind is named once
  std::string Sentence() const;     // empty when everything is shown

 private:
  std::vector<std::string> kinds_;
};
