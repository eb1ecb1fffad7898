#include "drawing/files/svg/SvgPages.h"

#include <algorithm>
#include <map>
#include <set>
#include <unordered_map>

#include "curves/CurveEdit.h"
#include "model/BoxTree.h"

namespace {

using Pages = std::set<const SvgPage*>;

// Of several that are as near, the page that is `home` comes first.
const SvgPage* NearestOf(const Pages& pages, TNodeSimple place, const SvgPage* home) {
  return *std::ranges::min_element(pages, {}, [&](const SvgPage* page) {
    const TRectDbl area = page->Area();
    const TNodeSimple nearest{std::clamp(place.X, area.Left, area.Right),
                              std::clamp(place.Y, area.Bottom, area.Top)};
    return std::pair(Distance(place, nearest), page != home);
  });
}

class PageFinder {
 public:
  PageFinder(const Drawing& drawing, const std::vector<SvgPage>& pages) : drawing_(drawing) {
    for (const SvgPage& page : pages) pages_.insert(&page);
  }

  // Returns the pages of the shapes.
  std::vector<const SvgPage*> Find(const std::vector<ShapeInFile>& shapes) {
    for (const ShapeInFile& shape : shapes) FindUnder(shape);
    FindForLoose();
    return std::move(found_);
  }

 private:
  // A page holds a shape if it holds the middle of one of its parts. A group may also surround its
  // page, as crop marks do.
  void FindUnder(const ShapeInFile& shape) {
    const TNodeSimple corner = shape.page->Corner();
    TRectDbl whole = TRectDbl::Empty();
    Pages under;
    for (const ShapeId id : drawing_.WithMembers(shape.id)) {
      if (!drawing_.State(id).curve) continue;
      const TRectDbl box = drawing_.BoxOf(id);
      const TRectDbl part = MakeRect(TNodeSimple{box.Left, box.Bottom} + corner,
                                     TNodeSimple{box.Right, box.Top} + corner);
      whole.Grow(part);
      for (const SvgPage* page : pages_) {
        if (PointInRect(part.Centre(), page->Area())) under.insert(page);
      }
    }
    const bool isLoose = under.empty() && !shape.staysBeside;
    for (const SvgPage* page : pages_) {
      if (PointInRect(whole.Centre(), page->Area()) && (isLoose || IsRound(whole, *page)))
        under.insert(page);
    }
    boxes_.push_back(whole);
    found_.push_back(!under.empty()      ? NearestOf(under, whole.Centre(), shape.page)
                     : shape.staysBeside ? shape.page
                     : IsBackdrop(whole) ? NearestOf(pages_, whole.Centre(), nullptr)
                                         : nullptr);
  }

  // Where pages touch, the marks of one lie on the others.
  bool IsRound(const TRectDbl& box, const SvgPage& page) const {
    return RectInRect(page.Area(), box) && !IsBackdrop(box);
  }

  // What lies behind several pages holds nothing together.
  bool IsBackdrop(const TRectDbl& box) const {
    return std::ranges::count_if(pages_, [&](const SvgPage* page) {
             return PointInRect(page->Area().Centre(), box);
           }) > 1;
  }

  // Loose shapes that touch or lie close together stay together. They go with what they lie on, or
  // else to the nearest page.
  void FindForLoose() {
    std::vector<std::size_t> loose, others;
    std::vector<TRectDbl> looseBoxes, otherBoxes;
    for (std::size_t i = 0; i < found_.size(); ++i) {
      if (found_[i] && IsBackdrop(boxes_[i])) continue;
      (found_[i] ? others : loose).push_back(i);
      (found_[i] ? otherBoxes : looseBoxes).push_back(found_[i] ? boxes_[i] : ReachOf(boxes_[i]));
    }
    const ScatteredBoxes below(otherBoxes);
    for (const std::vector<int>& heap : Neighbourhoods(looseBoxes, 0)) {
      TRectDbl whole = TRectDbl::Empty();
      Pages under;
      for (const int i : heap) {
        whole.Grow(boxes_[loose[i]]);
        const TNodeSimple middle = boxes_[loose[i]].Centre();
        below.Visit(MakeRect(middle, middle), 0,
                    [&](std::size_t other) { under.insert(found_[others[other]]); });
      }
      const SvgPage* page = NearestOf(under.empty() ? pages_ : under, whole.Centre(), nullptr);
      for (const int i : heap) found_[loose[i]] = page;
    }
  }

  // Shapes whose reaches touch stay together. What belongs to one page goes only with others that
  // it touches, since the same of the next page may be as near: crop marks and other small shapes
  // in the margin, or a back side in line with the page.
  TRectDbl ReachOf(const TRectDbl& box) const {
    constexpr double kClose = 5.1, kMargin = 10.1, kUnclear = 0.4;  // mm
    const TRectDbl inner = Widened(box, -kClose / 2);
    // A small shape is narrower than what was taken off, so its middle tells the page.
    TRectDbl core = Widened(MakeRect(box.Centre(), box.Centre()), kUnclear);
    core.Grow(inner);
    const SvgPage* page = NearestOf(pages_, {core.Left, core.Bottom}, nullptr);
    const TRectDbl area = page->Area();
    const auto areInLine = [](double low, double high, double pageLow, double pageHigh) {
      return std::max(std::abs(low - pageLow), std::abs(high - pageHigh)) < kClose;
    };
    const bool isOwn = page == NearestOf(pages_, {core.Right, core.Top}, nullptr) &&
                       (RectInRect(box, Widened(area, kMargin)) ||
                        areInLine(box.Left, box.Right, area.Left, area.Right) ||
                        areInLine(box.Bottom, box.Top, area.Bottom, area.Top));
    return isOwn ? inner : Widened(box, kClose / 2);
  }

  const Drawing& drawing_;
  Pages pages_;
  std::vector<TRectDbl> boxes_;        // of the shapes, in the file
  std::vector<const SvgPage*> found_;  // null for loose shapes
};

class ShapeMover {
 public:
  explicit ShapeMover(Drawing& drawing) : drawing_(drawing) {}

  void Plan(const ShapeInFile& shape, const SvgPage* page) {
    if (page != shape.page) moves_[shape.id] = {page->id, shape.page->Corner() - page->Corner()};
  }

  void Move(const std::vector<SvgPage>& pages) {
    if (moves_.empty()) return;
    std::vector<ShapeId> layers;
    for (const SvgPage& page : pages)
      std::ranges::copy(drawing_.Children(page.id), std::back_inserter(layers));
    std::ranges::sort(layers);  // as in the file: later ones have higher numbers
    for (const ShapeId layer : layers) {
      drawing_.MoveInto(layer, drawing_.PageOf(layer));  // in front of those that are new there
      MoveFrom(layer);
    }
  }

 private:
  struct Way {
    ShapeId page = kNoShape;
    TNodeSimple shift;
  };

  void MoveFrom(ShapeId holder) {
    for (const ShapeId shape : drawing_.Children(holder)) {
      const auto move = moves_.find(shape);
      if (move == moves_.end()) {
        MoveFrom(shape);
        continue;
      }
      drawing_.MoveInto(shape, LikeOn(move->second.page, holder));
      Shift(shape, move->second.shift);
    }
  }

  // Returns the layer or group of another page that takes the shapes of this one.
  ShapeId LikeOn(ShapeId page, ShapeId holder) {
    const auto [like, isNew] = likes_.try_emplace({page, holder});
    if (isNew) {
      const bool isLayer = drawing_.State(holder).kind == ObjectKind::kLayer;
      const ShapeId outer = isLayer ? page : LikeOn(page, drawing_.Links(holder).parent);
      like->second = drawing_.Add(drawing_.State(holder), outer);
    }
    return like->second;
  }

  void Shift(ShapeId shape, TNodeSimple way) {
    const Affine shift{1, 0, 0, 1, way.X, way.Y};
    for (const ShapeId id : drawing_.WithAttached(shape)) {
      ObjectState& state = drawing_.Change(id);
      if (state.rotationCentre) state.rotationCentre = shift(*state.rotationCentre);
      if (state.curve) state.curve = std::make_shared<CurveData>(Mapped(*state.curve, shift));
      if (state.source) state.place = shift * state.place;
    }
  }

  Drawing& drawing_;
  std::unordered_map<ShapeId, Way> moves_;
  std::map<std::pair<ShapeId, ShapeId>, ShapeId> likes_;  // by page and holder
};

}  // namespace

void MoveToTheirPages(Drawing& drawing, const std::vector<SvgPage>& pages,
                      const std::vector<ShapeInFile>& shapes) {
  const std::vector<const SvgPage*> found = PageFinder(drawing, pages).Find(shapes);
  ShapeMover mover(drawing);
  for (std::size_t i = 0; i < shapes.size(); ++i) mover.Plan(shapes[i], found[i]);
  mover.Move(pages);
}
