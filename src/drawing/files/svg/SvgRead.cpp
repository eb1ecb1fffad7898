// Reads SVG files. Those that this program wrote come back bit for bit; others are read as they
// look, in real size.
#include <algorithm>
#include <iterator>
#include <map>

#include "curves/CurveMeasure.h"
#include "drawing/files/Files.h"
#include "drawing/files/svg/SvgPages.h"
#include "drawing/files/svg/SvgPath.h"
#include "drawing/files/svg/SvgPlace.h"
#include "drawing/files/svg/SvgShapes.h"

namespace {

using Page = SvgPage;

const XmlNode* FindView(const XmlNode& root) {
  for (const XmlNode* node = root.firstChild; node; node = node->next) {
    if (node->name == "sodipodi:namedview") return node;
  }
  return nullptr;
}

VGUnit RulerUnit(const XmlNode& root) {
  const XmlNode* view = FindView(root);
  const std::string_view unit = view ? view->Get("inkscape:document-units") : "";
  if (unit == "in") return VGUnit::Inch;
  if (unit == "cm") return VGUnit::Centimetre;
  return unit == "m" ? VGUnit::Metre : VGUnit::Millimetre;
}

// Inkscape gives the first page the size of the file, and rounds it.
void TakeBackSize(const XmlNode& root, const SvgSheet& sheet, Page& first) {
  const XmlNode* layer = root.firstChild;
  while (layer && layer->Get("data-page") != "1") layer = layer->next;
  if (!layer) return;
  constexpr double kRounding = 0.01;  // mm; on long signs
  if (std::abs(sheet.width - first.width) + std::abs(sheet.height - first.height) > kRounding)
    return;
  first.width = sheet.width;
  first.height = sheet.height;
}

// A file that lists no pages has one, as large as its sheet.
std::vector<Page> PagesOf(const XmlNode& root, const SvgSheet& sheet) {
  std::vector<Page> pages;
  const XmlNode* view = FindView(root);
  for (const XmlNode* node = view ? view->firstChild : nullptr; node; node = node->next) {
    if (node->name != "inkscape:page") continue;
    const auto number = [&](const char* name) { return UserUnitsOf(node->Get(name)).value_or(0); };
    const TNodeSimple corner = sheet.view.map({number("x"), number("y")});
    const double width = number("width") * sheet.view.map.a;
    const double height = number("height") * sheet.view.map.d;
    if (!IsPageSide(width) || !IsPageSide(height)) continue;
    pages.push_back({corner.X, corner.Y, width, height, std::string(node->Get("inkscape:label"))});
  }
  if (pages.empty()) pages.push_back({0, 0, sheet.width, sheet.height, {}});
  TakeBackSize(root, sheet, pages[0]);
  return pages;
}

// A guideline has a point, counted upwards from the foot of the file, and a normal. Older files
// name the direction in words, and give one coordinate only.
std::vector<VGGuideline> GuidelinesOf(const XmlNode& root, const SvgSheet& sheet, const Page& page,
                                      LeftOut& leftOut) {
  std::vector<VGGuideline> guidelines;
  const XmlNode* view = FindView(root);
  for (const XmlNode* node = view ? view->firstChild : nullptr; node; node = node->next) {
    if (node->name != "sodipodi:guide") continue;
    const std::string_view orientation = node->Get("orientation");
    NumberScanner point(node->Get("position")), normal(orientation);
    const double x = point.Next().value_or(0), y = point.Next().value_or(x);
    const double across = std::abs(normal.Next().value_or(orientation == "vertical"));
    const double up = std::abs(normal.Next().value_or(orientation == "horizontal"));
    constexpr double kLeastSlant = 1e-6;
    if (!(std::min(across, up) < kLeastSlant * std::max(across, up))) {
      leftOut.Add("slanted guidelines");
      continue;
    }
    const double foot = sheet.height - page.height - page.y;
    const TNodeSimple onPage{x * sheet.view.map.a - page.x, y * sheet.view.map.d - foot};
    if (IsWithinReach(onPage))
      guidelines.push_back({across > up, across > up ? onPage.X : onPage.Y});
  }
  return guidelines;
}

// Web libraries mirror and turn icons by a transform of the whole file. Browsers apply it about the
// middle, and page and drawing keep their sizes here, so only what fits the page again is applied.
Affine TurnOfPage(const SvgStyle& root, const std::vector<Page>& pages, LeftOut& leftOut) {
  const Affine map = ReadTransform(root[SvgProperty::kTransform]);
  const double across = std::hypot(map.a, map.b), up = std::hypot(map.c, map.d);
  if (!(across > 0 && up > 0)) return {};
  bool fits = true;
  const auto whole = [&](double part) {
    constexpr double kRounding = 1e-6;
    fits = fits && std::abs(part - std::round(part)) < kRounding;
    return std::round(part) + 0.0;
  };
  const Affine turn{whole(map.a / across), whole(map.b / across), whole(map.c / up),
                    whole(map.d / up)};
  if (fits && turn == Affine()) return {};
  const Page& page = pages[0];
  const bool isSquare = std::abs(page.width - page.height) < kSameNode;
  if (fits && pages.size() == 1 && (turn.b == 0 || isSquare))
    return About({page.x + page.width / 2, page.y + page.height / 2}, turn);
  leftOut.Add("the turn of the whole drawing");
  return {};
}

bool IsLocked(const XmlNode& layer) { return layer.Get("sodipodi:insensitive") == "true"; }

bool HoldsOnlyLayers(const XmlNode& element) {
  bool holdsLayers = false;
  for (const XmlNode* child = element.firstChild; child; child = child->next) {
    if (IsLayer(*child)) {
      holdsLayers = true;
    } else if (SvgShapes::IsShape(*child)) {
      return false;
    }
  }
  return holdsLayers;
}

bool HoldsLockedLayer(const XmlNode& element) {
  for (const XmlNode* child = element.firstChild; child; child = child->next) {
    if (IsLayer(*child) && (IsLocked(*child) || HoldsLockedLayer(*child))) return true;
  }
  return false;
}

// What another program draws into our layers seldom names both fill and outline as attributes.
bool IsOurs(const XmlNode& element) {
  const XmlNode* first = &element;
  while (first && (first->Get("fill").empty() || first->Get("stroke").empty()))
    first = first->firstChild;
  return first != nullptr;
}

ObjectState LayerState(std::string name) {
  ObjectState state;
  state.kind = ObjectKind::kLayer;
  state.name = std::move(name);
  return state;
}

// Web editors lay a white frame behind a page, with its edges just outside, where nobody sees them.
// A frame that ends with the page may be a plate or a flag.
bool IsPaper(const ObjectState& shape, const Page& page) {
  if (shape.type != VGShapeType::Rectangle || shape.outline.type != VGOutlineType::None ||
      shape.fill.type != VGFillType::Uniform || shape.fill.color.Hex() != "#ffffff") {
    return false;
  }
  const TRectDbl box = BoxOf(*shape.curve);
  const auto isJustOutside = [](double margin, double side) {
    constexpr double kLeast = 0.2;  // mm; less is a rounded size
    return margin > kLeast && margin < side / 8;
  };
  return isJustOutside(-box.Left, page.width) &&
         isJustOutside(box.Right - page.width, page.width) &&
         isJustOutside(-box.Bottom, page.height) &&
         isJustOutside(box.Top - page.height, page.height);
}

// Brings the tree into pages and layers; SvgShapes reads what lies on them. The scopes here lead to
// the millimetres of the file, not yet to a page.
class DocumentReader {
 public:
  DocumentReader(Drawing& drawing, std::vector<Page>& pages, SvgShapes& shapes)
      : drawing_(drawing), pages_(pages), shapes_(shapes) {}

  void Read(const XmlNode& root, const SvgScope& scope) {
    MakePages();
    ReadInside(root, {scope, pages_[0]}, /*holdsLayers=*/true);
    if (pages_.size() > 1 && !shapes_.IsSaved()) MoveToTheirPages(drawing_, pages_, read_);
    for (const Page& page : pages_) {
      if (drawing_.Children(page.id).empty()) drawing_.Add(LayerState("Layer 1"), page.id);
      if (!holdsOwn_) RemovePaper(page);
    }
  }

 private:
  // What layers pass on to those within them.
  struct Around {
    SvgScope scope;
    const Page& page;
    bool visible = true, locked = false;
    std::string name{};
  };

  // The clip of a layer, which is read for each page on which a shape needs it.
  struct LayerClip {
    SvgScope scope;
    std::map<const Page*, std::optional<SvgClip>> onPages;
  };

  void MakePages() {
    for (Page& page : pages_) {
      const bool isFirst = &page == &pages_[0];  // a new drawing has its first page already
      page.id = isFirst ? drawing_.Children(drawing_.Root())[0]
                        : drawing_.AddPage({0, page.height, page.width, 0});
      drawing_.Change(page.id).name = page.name;
      for (const ShapeId layer : drawing_.Children(page.id)) drawing_.Remove(layer);
    }
  }

  // Shapes between the layers get layers of their own, so that the stacking order stays.
  void ReadLayers(const XmlNode& container, const Around& around) {
    const Page& page = around.page;
    Holder holder{page.id, {}, nullptr}, loose;
    for (const XmlNode* child = container.firstChild; child; child = child->next) {
      if (IsOwnPage(*child)) {
        SvgScope scope = shapes_.Inside(*child, around.scope);
        scope.own = holdsOwn_ = true;
        const bool visible = scope.style[SvgProperty::kDisplay] != "none";
        ReadInside(*child, {scope, PageFrom(scope.map.e), visible, IsLocked(*child)},
                   /*holdsLayers=*/true);
      } else if (IsLayer(*child)) {
        loose.id = kNoShape;
        ReadLayer(*child, around);
      } else {
        if (loose.id == kNoShape) {
          const std::size_t number = drawing_.Children(page.id).size() + 1;
          const std::string name = "Layer " + std::to_string(number);
          loose = {kNoShape, LayerState(around.name.empty() ? name : around.name), &holder};
          loose.state.visible = around.visible;
          loose.state.locked = around.locked;
        }
        ReadShape(*child, around.scope, page, loose);
      }
    }
  }

  void RemovePaper(const Page& page) {
    std::vector<ShapeId> shapes;  // back to front
    for (const ShapeId layer : drawing_.Children(page.id)) {
      const std::vector<ShapeId> onLayer = drawing_.WithMembers(layer);
      std::copy_if(onLayer.rbegin(), onLayer.rend(), std::back_inserter(shapes),
                   [&](ShapeId id) { return drawing_.State(id).curve != nullptr; });
    }
    for (const ShapeId id : shapes) {
      if (!IsPaper(drawing_.State(id), page)) return;
      drawing_.Remove(id);
    }
  }

  // Other programs may have deleted pages, and left the layers of those behind them as they were.
  bool IsOwnPage(const XmlNode& element) const {
    const double number = UserUnitsOf(element.Get("data-page")).value_or(0);
    return number >= 1 && (IsLayer(element) || number <= static_cast<double>(pages_.size()));
  }

  const Page& PageFrom(double left) const {
    return *std::ranges::min_element(pages_, {},
                                     [&](const Page& page) { return std::abs(page.x - left); });
  }

  void ReadLayer(const XmlNode& element, const Around& around) {
    Around inside{shapes_.Inside(element, around.scope), around.page};
    inside.visible = around.visible && inside.scope.style[SvgProperty::kDisplay] != "none";
    inside.locked = around.locked || IsLocked(element);
    inside.name = NameOf(element, inside.scope.own);
    // Only layers can be locked here, and not groups within them.
    const bool isParted = !inside.locked && HoldsLockedLayer(element);
    ReadInside(element, inside, isParted || HoldsOnlyLayers(element));
  }

  void ReadInside(const XmlNode& element, const Around& inside, bool holdsLayers) {
    if (inside.visible && element.firstChild) shapes_.NoteEffects(inside.scope.style);
    clips_.push_back({inside.scope, {}});
    holdsLayers ? ReadLayers(element, inside) : ReadShapes(element, inside);
    clips_.pop_back();
  }

  void ReadShapes(const XmlNode& element, const Around& inside) {
    ObjectState state = LayerState(NameOf(element, inside.scope.own));
    state.visible = inside.visible;
    state.locked = inside.locked;
    Holder layer{drawing_.Add(std::move(state), inside.page.id), {}, nullptr};
    for (const XmlNode* child = element.firstChild; child; child = child->next) {
      ReadShape(*child, inside.scope, inside.page, layer);
    }
  }

  void ReadShape(const XmlNode& element, const SvgScope& scope, const Page& page, Holder& layer) {
    const ShapeId shape = ReadOn(page, element, scope, layer);
    if (shape != kNoShape) NoteShape({shape, &page, scope.own && IsOurs(element)});
  }

  // A layer may lie on several pages, also one within another, which has become a group.
  void NoteShape(ShapeInFile shape) {
    if (!shapes_.WasLayer(shape.id)) return read_.push_back(shape);
    for (const ShapeId member : drawing_.Children(shape.id)) {
      shape.id = member;
      NoteShape(shape);
    }
  }

  ShapeId ReadOn(const Page& page, const XmlNode& element, SvgScope scope, Holder& layer) {
    scope.map = page.FromFile() * scope.map;
    scope.page = &page;
    scope.holder = &layer;
    for (LayerClip& clip : clips_) {
      const auto [found, isNew] = clip.onPages.try_emplace(&page);
      if (isNew) {
        SvgScope there = clip.scope;
        there.map = page.FromFile() * there.map;
        there.page = &page;
        there.clip = scope.clip;
        shapes_.ReadClip(there, found->second);
      }
      if (found->second) scope.clip = &*found->second;
    }
    return shapes_.Read(element, scope);
  }

  Drawing& drawing_;
  std::vector<Page>& pages_;
  SvgShapes& shapes_;
  std::vector<ShapeInFile> read_;
  std::vector<LayerClip> clips_;  // of the layers around
  bool holdsOwn_ = false;         // pages that this program wrote
};

}  // namespace

ReadDrawing ReadSvg(std::string_view bytes, const std::filesystem::path& folder) {
  const XmlTree tree(bytes);
  const XmlNode& root = tree.Root();
  if (root.name != "svg") throw HostError("This file holds no drawing.");
  const SvgNames names(tree);
  LeftOut leftOut;
  const SvgStyleSheet styles(tree, leftOut);
  if (styles.PassedOver()) leftOut.Add("some style rules");

  constexpr std::size_t kHead = 4000;
  const std::string_view head = bytes.substr(0, kHead);
  const SvgSheet sheet = SheetOf(root, head);
  std::vector<Page> pages = PagesOf(root, sheet);
  auto drawing = std::make_unique<Drawing>(TRectDbl{0, pages[0].height, pages[0].width, 0});
  drawing->rulerUnit = RulerUnit(root);
  {
    const Operation operation(*drawing, "Open");
    drawing->Change(drawing->Root()).guidelines = GuidelinesOf(root, sheet, pages[0], leftOut);
    SvgShapes shapes(*drawing, pages, names, styles, leftOut, ProgramOf(root, head), folder);
    SvgScope scope;
    scope.style = styles.StyleOf(root, {});
    scope.map = TurnOfPage(scope.style, pages, leftOut) * sheet.view.map;
    scope.width = sheet.view.width;
    scope.height = sheet.view.height;
    // On a web page, a drawing may be unseen until it fades in.
    if (UserUnitsOf(scope.style[SvgProperty::kOpacity], 1) > 0) shapes.Fade(scope);
    DocumentReader(*drawing, pages, shapes).Read(root, scope);
    shapes.NoteFadedGroups();
  }
  return {std::move(drawing), leftOut.Sentence()};
}
