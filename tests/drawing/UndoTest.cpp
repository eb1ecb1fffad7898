#include <gtest/gtest.h>

#include <functional>
#include <random>

#include "drawing/DrawingText.h"
#include "drawing/binding/HostTest.h"

namespace {

// Plays with a drawing through the tools' own classes, as no person would.
class Player {
 public:
  explicit Player(unsigned seed) : random_(seed) {}

  void PlayOne() {
    const int layers = ActiveDocument().ActivePage().Layers().Count();
    const IVGShapeRange some = Some();
    switch (Below(some.Count() == 0 ? 2 : 23)) {
      case 0:
      case 1: {
        const double x = Below(100) + 0.1, y = Below(100) / 3.0;
        Layer().CreateRectangle(x, y, x + 1 + Below(50), y + 1.0 / 3);
        break;
      }
      case 2:
        return some.Duplicate(Below(2) * 0.1).Select();
      case 3:
        return some.Delete();
      case 4:
      case 5:
        some.Group();
        break;
      case 6:
        some.Ungroup(Below(2) == 0);
        break;
      case 7:
        return some.Select();
      case 8:
        return some.Shape(1).AddToSelection();
      case 9:
        return some.Shape(1).RemoveFromSelection();
      case 10:
        return some.Move(1.0 / 7, Below(2));
      case 11:
        return some.Rotate(Below(360));
      case 12:
        return some.Shape(1).SetName("shape " + std::to_string(Below(5)));
      case 13:
        return some.Shape(1).Fill().SetColor(IVGColor::Rgb(Below(256), 0, 0));
      case 14:
        return some.Shape(1).MoveToLayer(Layer());
      case 15:
        if (layers < 4) ActiveDocument().ActivePage().EnsureLayer(std::to_string(Below(9)));
        break;
      case 16:
        return some.Shape(1).PlaceBehind(some.Shape(some.Count()));
      case 17:
        return some.Shape(1).ConvertToCurves();
      case 18:
        some.Combine();
        break;
      case 19:
        some.Shape(1).BreakApart();
        break;
      default:
        return EditCurve(some.Shape(1));
    }
  }

  int Below(int count) { return std::uniform_int_distribution(0, count - 1)(random_); }

 private:
  void EditCurve(const IVGShape& shape) {
    if (shape.Type() != VGShapeType::Curve) return;
    const auto nodes = shape.Curve().Nodes();
    const IVGNode node = nodes(1 + Below(nodes.Count()));
    if (Below(3) == 0) return node.Break();
    node.SetPosition({Below(100) / 7.0, Below(100) / 7.0});
  }
  IVGLayer Layer() {
    const auto layers = ActiveDocument().ActivePage().Layers();
    return layers(1 + Below(layers.Count()));
  }
  IVGShapeRange Some() {
    IVGShapeRange some;
    const IVGShapeRange all = ActiveDocument().SelectableShapes().AllShapes();
    for (int i = all.Count() == 0 ? 0 : 1 + Below(4); i > 0; --i) {
      some.Add(all.Shape(1 + Below(all.Count())));
    }
    return some;
  }

  std::mt19937 random_;
};

// Some calls are refused: a group can't be put into itself. Then nothing happens at all.
void PlayOneOrNone(Player& player) {
  const std::string before = DrawingText();
  try {
    player.PlayOne();
  } catch (const HostError&) {
    EXPECT_EQ(before, DrawingText());
  }
}

// A call that does a lot before it fails.
void PlayAndFail(Player& player) {
  const std::string before = DrawingText();
  EXPECT_THROW(
      {
        const Operation operation("Fail");
        for (int i = 0; i < 5; ++i) player.PlayOne();
        throw HostError("Enough.");
      },
      HostError);
  EXPECT_EQ(before, DrawingText());
}

void PlayGroup(Player& player) {
  const std::string before = DrawingText();
  const std::vector<std::string> steps = HostTest::Steps();
  const IVGDocument document = ActiveDocument();
  document.BeginUndoGroup("Group");
  for (int i = player.Below(6); i > 0; --i) PlayOneOrNone(player);
  if (player.Below(3) == 0) {
    document.Undo(1);
    EXPECT_EQ(before, DrawingText());
    PlayOneOrNone(player);
  }
  if (player.Below(3) == 0) {
    document.CancelUndoGroup();
    EXPECT_EQ(before, DrawingText());
    EXPECT_EQ(steps, HostTest::Steps());
  }
  document.EndUndoGroup();
}

TEST(UndoTest, ThousandsOfOperationsAreTakenBackAndDoneAgainBitForBit) {
  for (const unsigned seed : {1u, 2u, 3u}) {
    SCOPED_TRACE(seed);
    HostTest::NewDocument();
    Player player(seed);
    std::vector<std::string> found;  // what each undo step found
    const auto undo = [&] {
      ActiveDocument().Undo(1);
      EXPECT_EQ(found[HostTest::Steps().size()], DrawingText());
    };
    for (int i = 0; i < 1500 && !HasFailure(); ++i) {
      const std::string before = DrawingText();
      const std::size_t steps = HostTest::Steps().size();
      const int move = player.Below(20);
      if (move == 0 && steps > 2) {
        undo();
        undo();
        if (player.Below(2) == 0) PlayOneOrNone(player);
        HostTest::Redo(1);
      } else if (move == 1) {
        PlayAndFail(player);
      } else if (move < 5) {
        PlayGroup(player);
      } else {
        PlayOneOrNone(player);
      }
      if (HostTest::Steps().size() > steps) {
        found.resize(steps);
        found.push_back(before);
      }
    }

    const std::string last = DrawingText();
    const std::size_t steps = HostTest::Steps().size();
    EXPECT_GT(steps, 500u);
    while (!HostTest::Steps().empty() && !HasFailure()) undo();
    for (std::size_t step = 1; step < steps && !HasFailure(); ++step) {
      HostTest::Redo(1);
      EXPECT_EQ(found[step], DrawingText());
    }
    HostTest::Redo(1);
    EXPECT_EQ(last, DrawingText());
  }
}

TEST(UndoTest, WhatIsDeletedAgainAfterAnUndoComesBackToo) {
  HostTest::NewDocument();
  for (int i = 0; i < 200; ++i) ActiveDocument().ActiveLayer().CreateRectangle(i, 0, i + 1, 1);
  const std::string whole = DrawingText();
  for (int i = 0; i < 3; ++i) {
    ActiveDocument().SelectableShapes().Delete();
    ActiveDocument().Undo();
    EXPECT_EQ(whole, DrawingText());
  }
}

}  // namespace
