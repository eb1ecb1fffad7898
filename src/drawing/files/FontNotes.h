// Tells the user, on opening a file, where its letters may differ from what their author saw.
#pragma once

#include <set>
#include <string>

#include "drawing/Drawing.h"
#include "drawing/files/LeftOut.h"

class FontNotes {
 public:
  explicit FontNotes(LeftOut& leftOut) : leftOut_(leftOut) {}

  // Names the text's font if this machine lacks it, or if it lacks some of the letters. `own` tells
  // that the text was saved with this program, where its labels looked the same.
  // Returns whether the text is shown in its font.
  bool Check(const TextSource& text, bool own = false);

 private:
  void Add(const std::string& note);

  LeftOut& leftOut_;
  std::set<std::string> notes_;
};
