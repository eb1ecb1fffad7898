// The tubes or LEDs that a window has drawn, each known with its letter. They count as long as
// nothing else has changed the drawing: what was moved or coloured by hand must stay.
#pragma once

#include <algorithm>
#include <iterator>
#include <unordered_set>
#include <utility>
#include <vector>

#include "bridge/OwnStep.h"
#include "host/IVGDocument.h"
#include "ui/UnattendedStep.h"

namespace lighting {

struct LetterLights {
  enum Selected { kNot, kWithLetter, kInPlaceOfLetter };

  IVGShape letter;
  IVGShapeRange shapes = {};  // none when the letter stayed dark
  IVGShapeRange bars = {};    // of a tube's doublebacks
  std::size_t press = 0;      // by which they were drawn; the first one is 1
  Selected selected = kNot;   // when the button was pressed
};

template <class Lights>  // LetterLights, and what else a tool must know of them
class DrawnLights {
 public:
  // Those that are still there. Steps without a person only add to them.
  std::vector<Lights> Present() {
    ForgetOutdated();
    if (presses_.empty() || UnattendedStep::PressesButton()) return {};
    return presses_.back().present;
  }

  // The letters that a person means by what is selected. Lights are no letters, but stand for
  // theirs. Beside other letters all of them must be selected: a frame may catch a few.
  IVGShapeRange LettersMeant(std::vector<Lights>& present) const {
    const IVGShapeRange selection = ActiveDocument().Selection();
    if (present.empty()) return selection;
    const Ids selected = IdsOf(selection);
    const auto isSelected = [&](const IVGShape& shape) { return selected.contains(shape.Id()); };
    Ids lights;
    for (const Lights& of : present) {
      lights.merge(IdsOf(of.shapes));
      lights.merge(IdsOf(of.bars));
    }
    IVGShapeRange letters;
    for (const IVGShape& shape : selection)
      if (!lights.contains(shape.Id())) letters.Add(shape);
    const bool onlyLights = letters.Count() == 0;
    const bool allOfLast = std::ranges::all_of(present, [&](const Lights& of) {
      return of.press != presses_.size() || std::ranges::all_of(of.shapes, isSelected);
    });
    const Ids others = IdsOf(letters.AllShapes());
    Ids meant;
    for (Lights& of : present) {
      const auto count = std::ranges::count_if(of.shapes, isSelected);
      const bool any = count > 0 || std::ranges::any_of(of.bars, isSelected);
      const bool areSelected = of.shapes.Count() == 0 ? allOfLast
                               : onlyLights           ? any
                                                      : count == of.shapes.Count();
      of.selected = !areSelected                      ? Lights::kNot
                    : others.contains(of.letter.Id()) ? Lights::kWithLetter
                                                      : Lights::kInPlaceOfLetter;
      if (of.selected == Lights::kInPlaceOfLetter && meant.insert(of.letter.Id()).second)
        letters.Add(of.letter);
    }
    return letters;
  }

  // Call it right after the job that has drawn them.
  void Remember(std::vector<Lights> earlier, std::vector<Lights> drawn) {
    if (UnattendedStep::PressesButton()) presses_.clear();
    for (Lights& of : drawn) of.press = presses_.size() + 1;
    std::erase_if(earlier, [](const Lights& of) { return of.shapes.Count() == 0; });
    std::ranges::move(drawn, std::back_inserter(earlier));
    presses_.push_back({std::move(earlier)});
    presses_.back().step.Remember();
  }

  void TakeBack() {
    ForgetOutdated();
    if (!presses_.empty()) presses_.back().step.TakeBack();
  }

 private:
  using Ids = std::unordered_set<ShapeId>;
  struct Press {
    std::vector<Lights> present;  // after it
    OwnStep step = {};
  };

  static Ids IdsOf(const IVGShapeRange& shapes) {
    const std::vector<ShapeId> ids = shapes.Ids();
    return {ids.begin(), ids.end()};
  }

  void ForgetOutdated() {
    while (!presses_.empty() && !presses_.back().step.IsNewest()) presses_.pop_back();
  }

  std::vector<Press> presses_;  // each directly after the one before, to which undo leads back
};

}  // namespace lighting
