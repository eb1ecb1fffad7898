#include "drawing/files/svg/SvgText.h"

#include <algorithm>
#include <cmath>
#include <span>
#include <utility>

#include "base/Units.h"
#include "base/Utf8.h"
#include "curves/CurveMeasure.h"
#include "drawing/Letters.h"
#include "drawing/Outlines.h"
#include "drawing/files/svg/Decimal.h"
#include "drawing/files/svg/SvgLetters.h"
#include "drawing/files/svg/SvgLines.h"
#include "drawing/files/svg/SvgPath.h"
#include "drawing/files/svg/SvgPlace.h"

namespace {

// With a user unit taken as a millimetre, the width comes out in user units.
double WidthOf(const SvgTextPiece& piece) { return WidthOfText(TextSourceOf(piece, 1)); }
double WidthOf(std::string text, const SvgStyle& style) {
  return WidthOf({std::move(text), {}, style});
}

// Some fonts of a fixed width join "fi" in the room of one letter. Set apart, each needs its own.
double KerningOf(const std::string& first, const std::string& second, const SvgStyle& style) {
  const double before = WidthOf(first, style), after = WidthOf(second, style);
  const double pair = WidthOf(first + second, style);
  return pair == before && pair == after ? 0 : pair - before - after;
}

bool IsAccent(char32_t character) { return character >= 0x300 && character < 0x370; }

// In the scripts from Hebrew to Sinhala, letters change their order or form with their neighbours.
bool DependsOnNeighbours(char32_t character) { return character >= 0x590 && character < 0xE00; }

std::vector<double> LengthsIn(std::string_view list, double whole, double fontSize) {
  constexpr std::string_view kBetween = " ,\t\r\n";
  std::vector<double> lengths;
  for (std::size_t at = list.find_first_not_of(kBetween); at != list.npos;) {
    const std::size_t end = list.find_first_of(kBetween, at);
    const std::optional<double> length = UserUnitsOf(list.substr(at, end - at), whole, fontSize);
    if (!length) break;
    lengths.push_back(*length);
    at = list.find_first_not_of(kBetween, end);
  }
  return lengths;
}

std::string ValueOf(const SvgStyle& style, SvgProperty property) {
  return std::string(style[property] == "normal" ? "" : style[property]);
}

// Returns the features of the font that the style asks for by their number or by a word.
std::string FeaturesOf(const SvgStyle& style) {
  using enum SvgProperty;
  constexpr std::pair<std::string_view, std::string_view> kWords[] = {
      {"none", "'liga' 0, 'clig' 0, 'calt' 0"},
      {"no-common-ligatures", "'liga' 0, 'clig' 0"},
      {"no-contextual", "'calt' 0"},
      {"discretionary-ligatures", "'dlig'"},
      {"historical-ligatures", "'hlig'"},
      {"lining-nums", "'lnum'"},
      {"oldstyle-nums", "'onum'"},
      {"proportional-nums", "'pnum'"},
      {"tabular-nums", "'tnum'"},
      {"diagonal-fractions", "'frac'"},
      {"stacked-fractions", "'afrc'"},
      {"ordinal", "'ordn'"},
      {"slashed-zero", "'zero'"},
      {"sub", "'subs'"},
      {"super", "'sups'"}};
  std::string features;
  const auto add = [&](std::string_view feature) {
    (features += features.empty() ? "" : ", ") += feature;
  };
  for (const SvgProperty property :
       {kFontVariantLigatures, kFontVariantNumeric, kFontVariantPosition}) {
    if (style[property].empty()) continue;
    for (const std::string& word : SplitText(style[property], ' ')) {
      const auto known =
          std::ranges::find(kWords, word, &std::pair<std::string_view, std::string_view>::first);
      if (known != std::end(kWords)) add(known->second);
    }
  }
  const std::string own = ValueOf(style, kFontFeatureSettings);
  if (!own.empty()) add(own);
  return features;
}

// "'wght' 550, 'wdth' 80" becomes "wght=550,wdth=80".
std::string AxesOf(const SvgStyle& style) {
  std::string axes;
  const std::string_view list = style[SvgProperty::kFontVariationSettings];
  for (std::size_t at = list.find_first_of("'\""); at != list.npos && at + 6 < list.size();
       at = list.find_first_of("'\"", at + 6)) {
    const std::string_view axis = list.substr(at + 1, 4);
    if (const auto value = NumberScanner(list.substr(at + 6)).Next()) {
      AppendNumber((axes += axes.empty() ? "" : ",").append(axis) += '=', *value);
    }
  }
  return axes;
}

double RightOf(const SvgTextPiece& piece) { return piece.start.X + WidthOf(piece) * piece.stretch; }

// Returns where the first letter begins. A Hebrew one begins at its right side.
double BeginningOf(const SvgTextPiece& piece) {
  const SetLine line = LineOfText(TextSourceOf(piece, 1), piece.text);
  const auto letter = std::ranges::find(line.clusters, 0U, &SetCluster::first);
  if (letter == line.clusters.end()) return piece.start.X;
  const double size = piece.style.fontSize, left = piece.start.X + letter->start * size;
  return letter->runsLeft ? left + letter->width * size - piece.spacing : left;
}

double SpacingOf(const SvgStyle& style, SvgProperty property) {
  return UserUnitsOf(style[property], 0, style.fontSize).value_or(0);
}

double SpacingBehind(const SvgTextPiece& piece) {
  return piece.spacing +
         (piece.text.ends_with(' ') ? SpacingOf(piece.style, SvgProperty::kWordSpacing) : 0);
}

bool RunsLeft(const SvgStyle& style) { return SameName(style[SvgProperty::kDirection], "rtl"); }

TextAlign AlignOf(const SvgStyle& style, SvgProperty property = SvgProperty::kTextAnchor) {
  const std::string_view side = style[property];
  if (side == "middle" || side == "center") return TextAlign::kMiddle;
  if (side == "left" || side == "right")
    return side == "right" ? TextAlign::kRight : TextAlign::kLeft;
  return (side == "end") != RunsLeft(style) ? TextAlign::kRight : TextAlign::kLeft;
}

// Where the style tells nothing else, "xml:space" decides, as in Inkscape.
bool KeepsBlanks(const SvgStyle& style, bool isPreserved) {
  const std::string_view way = style[SvgProperty::kWhiteSpace];
  if (way == "pre" || way == "pre-wrap" || way == "break-spaces") return true;
  return isPreserved && way != "pre-line" && way != "nowrap";
}

// Returns the boxes of the shapes into which Inkscape sets the text, or none where one is missing.
std::vector<TRectDbl> FramesOf(const SvgStyle& style, const SvgTextContext& context) {
  std::vector<TRectDbl> frames;
  const std::string_view names = style[SvgProperty::kShapeInside];
  for (std::size_t at = names.find("url("); at != names.npos; at = names.find("url(", at + 1)) {
    const XmlNode* shape = context.names.Find(names.substr(at));
    const std::optional<CurveData> outline = shape ? context.track(*shape) : std::nullopt;
    if (!outline || outline->paths.empty()) return {};
    frames.push_back(BoxOf(*outline));
  }
  return frames;
}

// A chunk is what is set from one given position up to the next; its anchor moves it as a whole.
class TextReader {
 public:
  TextReader(const SvgTextContext& context, const XmlNode& text, const SvgStyle& style)
      : context_(context), whole_(style), frames_(FramesOf(style, context)) {
    if (!SvgLines::AreSetAnew(text, style, context.program)) return;
    lines_.emplace(pieces_, style);
    width_ = UserUnitsOf(style[SvgProperty::kInlineSize], 0, style.fontSize).value_or(0);
    left_ = -ShareBefore(AlignOf(style)) * width_;
  }

  // `element` is the text itself or a part of it. Blanks are preserved as the elements around it
  // tell by "xml:space".
  void Read(const XmlNode& element, const SvgStyle& style, bool isPreserved) {
    const std::string_view space = element.Get("xml:space");
    if (!space.empty()) isPreserved = space == "preserve";
    NoteWhatIsNotSet(style);
    const auto list = [&](const char* name, double whole) {
      return LengthsIn(element.Get(name), whole, style.fontSize);
    };
    const double width = context_.width, height = context_.height;
    const bool isLine = element.Get("sodipodi:role") == "line";
    const bool isSetAnew = isLine && lines_ && lists_.size() == 1;
    if (isSetAnew && followsPart_ && !lines_->IsVoid()) BreakLine(/*goesOn=*/false);
    Lists& own = lists_.emplace_back(Lists{list("x", width), list("y", height), list("dx", width),
                                           list("dy", height), list("rotate", 0), letters_});
    if (element.name == "textPath") {
      own.x = own.y = {};
      if (context_.program == SvgProgram::kOther) own.dx = own.dy = {};
    }
    if (IsSet(style[SvgProperty::kShapeInside]) || (width_ > 0 && RunsLeft(style)))
      TakeBackMoves(element, style, own);
    if (isSetAnew) {
      BeginLine(element, style);
    } else if (lists_.size() == 2 && context_.program == SvgProgram::kPlainInkscape) {
      BeginPlainLine();
    }
    Move(First(own.x), First(own.y), {First(own.dx).value_or(0), First(own.dy).value_or(0)});
    const std::size_t firstPiece = pieces_.size();
    if (isLine) StartPiece(style);  // also an empty line counts

    const double length = UserUnitsOf(element.Get("textLength"), width, style.fontSize).value_or(0);
    const bool stretches = element.Get("lengthAdjust") == "spacingAndGlyphs";
    ReadContent(element, style, isPreserved);
    if (length > 0) {
      if (lists_.size() == 1) DropLastBlank();
      FitLength(firstPiece, length, stretches);
    }
    lists_.pop_back();
  }

  std::vector<SvgTextPiece> Take(bool dropsLastBlank) {
    dropsBlanks_ = dropsBlanks_ || dropsLastBlank;
    EndChunk(/*isLast=*/true);
    if (lines_) lines_->End();
    return std::move(pieces_);
  }

 private:
  // The values that an element gives to its letters, one after the other.
  struct Lists {
    std::vector<double> x, y, dx, dy, rotate;
    std::size_t firstLetter;
  };

  static std::optional<double> First(const std::vector<double>& values) {
    return values.empty() ? std::nullopt : std::optional(values[0]);
  }

  // In a frame, Inkscape moves letters only to justify their line, and counts the spacing of the
  // letter before once more. Other moves are those that it has written for other programs. Those of
  // words that run to the left are negative and hold the spacing twice, and the first one is for
  // other programs.
  void TakeBackMoves(const XmlNode& element, const SvgStyle& style, Lists& own) const {
    if (lines_ && style[SvgProperty::kTextAlign] != "justify") own.dx = own.dy = own.rotate = {};
    if (own.dx.empty()) return;
    const XmlNode* const text = element.firstChild;
    if (lines_ && (RunsLeft(style) || (text && BeginsToLeft(text->text)))) {
      const double spacing = 2 * SpacingOf(style, SvgProperty::kLetterSpacing);
      for (double& dx : own.dx) dx = dx < 0 ? std::max(0.0, -dx - spacing) : dx;
      own.dx[0] = 0;
    }
    if (own.dx[0] > 0) own.dx[0] -= spacingBefore_;
  }

  void BeginLine(const XmlNode& line, const SvgStyle& style) {
    lines_->Begin(line, style);
    Lists& own = lists_.back();
    const bool isListed = own.x.size() > 1 || own.y.size() > 1;
    // Inkscape names each line that it has set. One of ours keeps its place until it is changed.
    const bool isOurs = !line.parent->Get("data-points").empty();
    const bool isSpaced = SpacingOf(style, SvgProperty::kLetterSpacing) != 0;
    alignsEnd_ = (isListed || First(own.x) == lines_->Left()) &&
                 (line.Get("id").empty() || (isOurs && !isSpaced));
    if (!isListed) own.x = own.y = {};  // It tells where the line was, and not where it is.
  }

  // Where a line begins elsewhere than its text, Inkscape has moved it for programs that align the
  // blank or the spacing at its end.
  void BeginPlainLine() {
    constexpr double kRounding = 1e-3;
    const std::optional<double> text = First(lists_[0].x), line = First(lists_[1].x);
    if (text && line) alignsEnd_ = std::abs(*line - *text) > kRounding;
  }

  void NoteWhatIsNotSet(const SvgStyle& style) {
    using enum SvgProperty;
    constexpr std::pair<SvgProperty, std::string_view> kKinds[] = {
        {kBaselineShift, "raised or lowered letters"},
        {kDominantBaseline, "raised or lowered letters"},
        {kAlignmentBaseline, "raised or lowered letters"},
        {kWritingMode, "the direction of text"},
        {kUnicodeBidi, "the direction of text"},
        {kFontVariant, "small capitals"},
        {kTextTransform, "the case of letters"},
        {kTextDecoration, "underlining"}};
    constexpr std::string_view kPlain[] = {"",         "0",     "alphabetic",    "auto",
                                           "baseline", "embed", "horizontal-tb", "isolate",
                                           "lr",       "lr-tb", "none",          "normal"};
    for (const auto& [property, kind] : kKinds) {
      const auto isValue = [&](std::string_view word) { return SameName(style[property], word); };
      if (std::ranges::none_of(kPlain, isValue)) context_.leftOut.Add(kind);
    }
  }

  void ReadContent(const XmlNode& element, const SvgStyle& style, bool isPreserved) {
    for (const XmlNode* child = element.firstChild; child; child = child->next) {
      if (child->name.empty()) {
        Append(child->text, style, KeepsBlanks(style, isPreserved));
        followsPart_ = followsPart_ && !isPreserved && Trim(child->text).empty();
      }
      if (child->name == "tref" || child->name == "altGlyph")
        context_.leftOut.Add("borrowed letters");
      if (child->name != "tspan" && child->name != "a" && child->name != "textPath") continue;
      SvgStyle own = context_.sheet.StyleOf(*child, style);
      if (own[SvgProperty::kDisplay] == "none") continue;
      if (IsSet(own[SvgProperty::kShapeInside])) {
        if (lists_.size() == 1 && HasNoRoom(*child, own)) continue;
        // In a frame, the file tells where each line begins, however it is aligned.
        own.Set(SvgProperty::kTextAnchor, {});
      }
      EndPiece();
      // In Inkscape, the letters of a path within a path go on along the outer one.
      child->name == "textPath" && !isOnPath_ ? ReadAlongPath(*child, own, isPreserved)
                                              : Read(*child, own, isPreserved);
      EndPiece();
      followsPart_ = true;
    }
  }

  // Inkscape hides the lines for which its frames have no room. It writes them all the same, below
  // the last frame.
  bool HasNoRoom(const XmlNode& line, const SvgStyle& style) const {
    const std::optional<double> x = UserUnitsOf(line.Get("x")), y = UserUnitsOf(line.Get("y"));
    const double margin = 0.2 * style.fontSize;  // Letters with spacing reach a little beyond.
    if (frames_.empty() || !x || !y || *y < frames_.back().Top + margin) return false;
    return std::ranges::none_of(frames_, [&](const TRectDbl& frame) {
      return PointInRect({*x, *y}, Widened(frame, margin));
    });
  }

  void ReadAlongPath(const XmlNode& element, const SvgStyle& style, bool isPreserved) {
    const XmlNode* path = context_.names.Find(ReferenceOf(element));
    const std::optional<CurveData> curve = path ? context_.track(*path) : std::nullopt;
    if (!curve) return context_.leftOut.Add("text along a shape that is no path");
    if (element.Get("side") == "right") context_.leftOut.Add("the direction of text");
    const SvgTrack track(*curve);
    Move(0, 0, {});
    const auto first = static_cast<std::ptrdiff_t>(pieces_.size());
    isOnPath_ = true;
    Read(element, style, isPreserved);
    EndChunk();
    isOnPath_ = false;
    const double offset =
        UserUnitsOf(element.Get("startOffset"), track.Length(), style.fontSize).value_or(0);
    const std::vector<SvgTextPiece> straight(pieces_.begin() + first, pieces_.end());
    pieces_.erase(pieces_.begin() + first, pieces_.end());
    for (const SvgTextPiece& piece : straight) {
      for (SvgLetter& letter : LettersOf(piece)) {
        if (track.Take(letter, offset)) {
          cursor_ = letter.piece.start + Towards(letter.piece.turn) * letter.width;
          pieces_.push_back(std::move(letter.piece));
        } else if (!Trim(letter.piece.text).empty()) {
          context_.leftOut.Add("letters beyond the end of their path");
        }
      }
    }
    chunk_ = pieces_.size();
    chunkStart_ = cursor_.X;
  }

  // A path tells where its letters lie. Other programs than Inkscape also let some of them begin at
  // a distance along it.
  void Move(std::optional<double> x, std::optional<double> y, TNodeSimple shift) {
    if (isOnPath_) y.reset();
    if (isOnPath_ && context_.program != SvgProgram::kOther) x.reset();
    if (x || y) EndChunk();
    if (shift != TNodeSimple{}) EndPiece();
    if (lines_) lines_->Place(x, y, letters_ == lineStart_);
    cursor_ = TNodeSimple{x.value_or(cursor_.X), y.value_or(cursor_.Y)} + shift;
    if (x) chunkStart_ = lines_ ? *x : cursor_.X;  // Inkscape also aligns the shift.
  }

  // The value for the next letter, from the innermost element that has one. The first of each list
  // was used when its element began.
  std::optional<double> Next(std::vector<double> Lists::*kind) const {
    for (auto lists = lists_.rbegin(); lists != lists_.rend(); ++lists) {
      const std::vector<double>& values = (*lists).*kind;
      const std::size_t index = letters_ - lists->firstLetter;
      if (index < values.size()) return index == 0 ? std::nullopt : std::optional(values[index]);
    }
    return std::nullopt;
  }

  // The last angle of a list holds for all further letters.
  double NextTurn() const {
    for (auto lists = lists_.rbegin(); lists != lists_.rend(); ++lists) {
      if (lists->rotate.empty()) continue;
      const std::size_t index = std::min(letters_ - lists->firstLetter, lists->rotate.size() - 1);
      return Radians(lists->rotate[index]);
    }
    return 0;
  }

  void Append(std::string_view text, const SvgStyle& style, bool keepsBlanks) {
    if (lines_) lines_->Hold(style);
    std::string before;
    while (!text.empty()) {
      const std::optional<char32_t> character = TakeCharacter(text);
      if (!character) return;
      if (*character == '\n' && lines_ && style[SvgProperty::kWhiteSpace] == "pre") {
        BreakLine(/*goesOn=*/!text.empty());
        if (!text.empty()) lines_->Hold(style);
        before.clear();
        continue;
      }
      const bool isBlank = *character <= ' ';
      if (isBlank && afterBlank_ && !keepsBlanks) continue;
      std::string letter;
      const bool keeps = !isBlank || (*character == '\t' && context_.own);
      AppendUtf8(letter, keeps ? *character : ' ');
      if (IsAccent(*character) && !before.empty()) {
        pieces_.back().text += letter;
      } else {
        const bool followsOn = AddLetter(letter, before, style);
        if (!followsOn && DependsOnNeighbours(*character)) context_.leftOut.Add("joined letters");
        before = std::move(letter);
      }
      ++letters_;
      afterBlank_ = isBlank;
      dropsBlanks_ = !keepsBlanks;
    }
  }

  // The break counts as a letter.
  void BreakLine(bool goesOn) {
    EndChunk();
    lineStart_ = ++letters_;
    cursor_ = lines_->Break(goesOn ? std::optional(cursor_.Y) : std::nullopt);
    chunkStart_ = cursor_.X;
  }

  // Returns false when the letter is parted from the one before it.
  bool AddLetter(const std::string& letter, const std::string& before, const SvgStyle& style) {
    const std::optional<double> x = Next(&Lists::x), y = Next(&Lists::y);
    const double turn = NextTurn();
    afterBlank_ = false;  // a blank before this letter is not the last of its line
    if (isOpen_ && !pieces_.back().text.empty() && pieces_.back().turn != turn) EndPiece();
    const TNodeSimple shift{Next(&Lists::dx).value_or(0), Next(&Lists::dy).value_or(0)};
    Move(x, y, shift);
    const bool isParted = !isOpen_ && !before.empty();
    const bool isMoved = shift != TNodeSimple{} || (isParted && pieces_.back().turn != turn);
    // The pair keeps its kerning. In Inkscape it loses it when the second letter is moved.
    if (isParted && !x && !y && !(lines_ && isMoved)) {
      cursor_.X += KerningOf(before, letter, style);
    }
    if (!isOpen_) StartPiece(style);
    pieces_.back().text += letter;
    pieces_.back().turn = turn;
    return !isParted;
  }

  // Ours tell it of the whole text. Their lines tell it for other programs.
  TextRun RunOf(const SvgStyle& style) const {
    const SvgStyle& told = context_.own ? whole_ : style;
    return RunsLeft(told)                                          ? TextRun::kLeft
           : context_.own && told[SvgProperty::kDirection].empty() ? TextRun::kAsFirstWord
                                                                   : TextRun::kRight;
  }

  void StartPiece(const SvgStyle& style) {
    pieces_.push_back({{}, cursor_, style, SpacingOf(style, SvgProperty::kLetterSpacing)});
    SvgStyle& own = pieces_.back().style;  // Lines that look alike may join, however they were set.
    own.Set(SvgProperty::kLineHeight, {});
    own.Set(SvgProperty::kWhiteSpace, {});
    if (!IsSet(own[SvgProperty::kShapeInside])) own.Set(SvgProperty::kTextAlign, {});
    own.lineSize = 0;
    pieces_.back().run = RunOf(style);
    isOpen_ = true;
  }

  void EndPiece() {
    if (!isOpen_) return;
    isOpen_ = false;
    spacingBefore_ = SpacingBehind(pieces_.back());
    cursor_.X += WidthOf(pieces_.back());
    if (pieces_.back().turn == 0 || pieces_.back().text.empty() || isOnPath_) return;
    std::vector<SvgLetter> letters = LettersOf(pieces_.back());  // Each turns about its own start.
    pieces_.pop_back();
    for (SvgLetter& letter : letters) pieces_.push_back(std::move(letter.piece));
  }

  // Spreads or stretches the pieces from `first` on, so that together they have the length.
  void FitLength(std::size_t first, double length, bool stretches) {
    EndPiece();
    if (first >= pieces_.size()) return;
    if (chunk_ > first) return context_.leftOut.Add("the length of some texts");
    const double start = pieces_[first].start.X, natural = cursor_.X - start;
    const std::span pieces = std::span(pieces_).subspan(first);
    double letters = 0;
    for (const SvgTextPiece& piece : pieces) letters += CountOfLetters(piece.text);
    if (!(natural > 0) || (!stretches && letters < 2)) return;
    const double gap = (length - natural) / (letters - 1);
    double before = 0;
    for (SvgTextPiece& piece : pieces) {
      if (stretches) {
        piece.start.X = start + (piece.start.X - start) * length / natural;
        piece.stretch *= length / natural;
      } else {
        piece.start.X += gap * before;
        piece.spacing += gap;
        before += CountOfLetters(piece.text);
      }
    }
    cursor_.X = start + length;
    if (lines_ && !stretches) cursor_.X += gap;  // Inkscape aligns the gap behind the last letter.
  }

  void DropLastBlank() {
    if (!afterBlank_ || !dropsBlanks_) return;
    EndPiece();
    if (pieces_.size() <= chunk_) return;
    SvgTextPiece& last = pieces_.back();
    if (!last.text.ends_with(' ')) return;
    last.text.pop_back();
    cursor_.X = last.start.X + WidthOf(last) * last.stretch;
    if (last.text.empty()) pieces_.pop_back();
  }

  // Whether the parts are Latin words and numbers that keep their order in a line to the left.
  static bool AreLatin(std::span<const SvgTextPiece> parts) {
    const std::string &first = parts.front().text, &last = parts.back().text;
    const auto hasBlank = [](const SvgTextPiece& part) {
      return part.text.find(' ') != part.text.npos;
    };
    if (std::ranges::any_of(parts, HasLettersToLeft, &SvgTextPiece::text)) return false;
    // Only in a frame does Inkscape write numbers and signs apart that change their order.
    if (!IsSet(parts.front().style[SvgProperty::kShapeInside])) return true;
    if (!BeginsToRight(first)) return IsDigit(first[0]) && std::ranges::none_of(parts, hasBlank);
    return BeginsToRight(last) || std::ranges::any_of(last, IsDigit);
  }

  // A browser orders the words of a whole line, and here each part is set by itself. Of those that
  // run to the left, the first one lies at the right.
  void OrderParts(std::span<SvgTextPiece> parts) const {
    const SvgStyle& style = parts.front().style;
    if (parts.size() < 2 && !IsSet(style[SvgProperty::kShapeInside])) return;
    const auto isSeen = [](const SvgTextPiece& part) { return !Trim(part.text).empty(); };
    const auto runsLeft = [](const SvgTextPiece& part) { return part.run == TextRun::kLeft; };
    if (std::ranges::count_if(parts, isSeen) > 1 &&
        (RunsLeft(style) || std::ranges::any_of(parts, HasLettersToLeft, &SvgTextPiece::text)))
      context_.leftOut.Add("the direction of text");
    if (RunsLeft(style) && AreLatin(parts)) {
      for (SvgTextPiece& part : parts) part.run = TextRun::kRight;
      return;
    }
    const auto others = RunsLeft(style) ? parts.end() : std::ranges::find_if_not(parts, runsLeft);
    const double ends =
        parts.front().start.X + (others == parts.begin() ? 0 : RightOf(*(others - 1)));
    for (auto part = parts.begin(); part != parts.end(); ++part) {
      if (part >= others && !runsLeft(*part)) continue;
      const double end = part < others ? ends - part->start.X : RightOf(*part);
      while (isSeen(*part) && part->text.ends_with(' ')) part->text.pop_back();  // at the left
      part->start.X = end - WidthOf(*part) * part->stretch;
    }
  }

  // Only a piece that is the whole chunk can keep its anchor when its letters change.
  void AlignLonePiece(TextAlign align) {
    const auto isSeen = [](const SvgTextPiece& piece) { return !Trim(piece.text).empty(); };
    const std::span chunk = std::span(pieces_).subspan(chunk_);
    const auto seen = std::ranges::find_if(chunk, isSeen);
    SvgTextPiece& piece = seen == chunk.end() ? chunk.front() : *seen;
    if (std::ranges::count_if(chunk, isSeen) > 1 || piece.turn != 0) return;
    piece.align = align;
    // Inkscape aligns blanks at the end of a line, but not of a text, and each line becomes one.
    // Where words run to the left, such a blank lies before the letters.
    const bool keepsBlanks = piece.run == TextRun::kLeft ||
                             (context_.own && (RunsLeft(piece.style) || !lines_ || alignsEnd_));
    while (!keepsBlanks && piece.text.ends_with(' ') && seen != chunk.end()) piece.text.pop_back();
    piece.start.X += ShareBefore(align) * (WidthOf(piece) - piece.spacing) * piece.stretch;
  }

  // At the end of a text, or where it wraps, Inkscape aligns neither a blank nor the spacing of the
  // last letter. Ours never align that spacing.
  double EndToLeaveOut(bool isLast) const {
    const SvgTextPiece& last = pieces_.back();
    const double spacing = SpacingOf(last.style, SvgProperty::kLetterSpacing);
    if (!lines_ || alignsEnd_ || !(isLast || width_ > 0)) return context_.own ? spacing : 0;
    const bool isAtRight = last.text.ends_with(' ') && !RunsLeft(last.style);
    const double blank = isAtRight ? WidthOf({" ", {}, last.style, spacing}) : 0;
    return blank + spacing;
  }

  void EndChunk(bool isLast = false) {
    DropLastBlank();
    EndPiece();
    if (chunk_ < pieces_.size()) {
      std::size_t first = chunk_;  // that holds letters
      while (first + 1 < pieces_.size() && pieces_[first].text.empty()) ++first;
      const std::span parts = std::span(pieces_).subspan(first);
      const SvgStyle& style = parts.front().style;
      const bool isFramed = IsSet(style[SvgProperty::kShapeInside]);
      const bool isTold = isFramed && style[SvgProperty::kTextAnchor].empty();
      for (SvgTextPiece& part : parts) {
        if (isTold && BeginsToLeft(part.text)) part.run = TextRun::kLeft;
      }
      OrderParts(parts);
      const double width = cursor_.X - EndToLeaveOut(isLast) - chunkStart_ - width_;
      // In a frame, Inkscape tells where the first letter lies.
      const double shift = isTold ? BeginningOf(parts.front()) - chunkStart_
                                  : ShareBefore(AlignOf(style)) * width - left_;
      for (std::size_t i = chunk_; i < pieces_.size(); ++i) pieces_[i].start.X -= shift;
      const TextAlign align =
          AlignOf(style, isFramed ? SvgProperty::kTextAlign : SvgProperty::kTextAnchor);
      if (align != TextAlign::kLeft && !isOnPath_) AlignLonePiece(align);
    }
    chunk_ = pieces_.size();
    chunkStart_ = cursor_.X;
    spacingBefore_ = 0;
    afterBlank_ = true;
  }

  const SvgTextContext& context_;
  const SvgStyle& whole_;
  const std::vector<TRectDbl> frames_;
  std::optional<SvgLines> lines_;  // when Inkscape sets them
  std::vector<Lists> lists_;       // of the elements being read, the outermost first
  std::vector<SvgTextPiece> pieces_;
  TNodeSimple cursor_;         // where the open piece begins, or else the next one
  std::size_t letters_ = 0;    // how many have been set
  std::size_t lineStart_ = 0;  // how many before the present line
  bool followsPart_ = false;   // such as a line
  double spacingBefore_ = 0;   // the extra room behind the piece before
  bool isOpen_ = false;        // the next letter may join the last piece
  bool isOnPath_ = false;
  bool afterBlank_ = true;   // further blanks don't count
  bool dropsBlanks_ = true;  // a blank at the end of the chunk doesn't count
  std::size_t chunk_ = 0;    // the first piece of the present chunk
  double chunkStart_ = 0;
  double width_ = 0, left_ = 0;  // where Inkscape wraps and aligns the lines
  bool alignsEnd_ = false;       // of the text: its last blank and spacing
};

// As the elements around the text tell.
bool IsPreserved(const XmlNode& text) {
  const XmlNode* element = text.parent;
  while (element && element->Get("xml:space").empty()) element = element->parent;
  return element && element->Get("xml:space") == "preserve";
}

// `rounding` is in sizes of the letters.
bool IsNextLine(const SvgTextPiece& first, int lines, const SvgTextPiece& piece, double rounding) {
  const double size = first.style.fontSize;
  const auto near = [&](double a, double b) { return std::abs(a - b) < rounding * size; };
  return near(piece.start.X, first.start.X) &&
         near(piece.start.Y, first.start.Y + lines * kLinePitch * size) &&
         piece.style == first.style && piece.spacing == first.spacing && first.turn == 0 &&
         piece.turn == 0 && piece.stretch == first.stretch && piece.align == first.align &&
         piece.run == first.run;
}

}  // namespace

Affine PlaceOf(const SvgTextPiece& piece, double millimetres) {
  const double cosine = std::cos(piece.turn) / millimetres,
               sine = std::sin(piece.turn) / millimetres;
  return {cosine * piece.stretch, sine * piece.stretch, sine, -cosine,
          piece.start.X,          piece.start.Y};
}

std::vector<SvgTextPiece> ReadSvgText(const XmlNode& text, const SvgStyle& style,
                                      const SvgTextContext& context) {
  TextReader reader(context, text, style);
  reader.Read(text, style, IsPreserved(text));
  // Some programs keep the blanks of the whole file, but never align one at the end of a text.
  const bool dropsLastBlank = text.Get("xml:space").empty();
  std::vector<SvgTextPiece> joined;
  int lines = 0;
  const double rounding = context.own ? 1e-3 : 1e-6;  // Inkscape rounds what it moves
  std::vector<SvgTextPiece> pieces = reader.Take(dropsLastBlank);
  // One of ours that was typed anew in another program goes on running as there. Lines that run in
  // two ways would no longer be one text.
  const auto isOther = [](const SvgTextPiece& piece) {
    return piece.run == TextRun::kAsFirstWord && BeginsToLeft(piece.text) != RunsLeft(piece.style);
  };
  const auto toLeft = std::ranges::count_if(pieces, RunsLeft, &SvgTextPiece::style);
  const bool isAnew =
      std::ranges::any_of(pieces, isOther) && (toLeft == 0 || toLeft == std::ssize(pieces));
  for (SvgTextPiece& piece : pieces) {
    if (isAnew) piece.run = RunsLeft(piece.style) ? TextRun::kLeft : TextRun::kRight;
    for (const SvgProperty told :
         {SvgProperty::kDirection, SvgProperty::kUnicodeBidi, SvgProperty::kTextAnchor})
      piece.style.Set(told, {});  // by its run and its side
    const bool mayJoin = !joined.empty() && (context.own || piece.align == TextAlign::kLeft);
    if (mayJoin && IsNextLine(joined.back(), lines, piece, rounding)) {
      joined.back().text += '\r' + piece.text;
      ++lines;
    } else {
      joined.push_back(std::move(piece));
      lines = 1;
    }
  }
  return joined;
}

TextSource TextSourceOf(const SvgTextPiece& piece, double millimetres) {
  // The list of families is kept whole; the first one that is installed will serve.
  std::string font(piece.style[SvgProperty::kFontFamily]);
  std::erase_if(font, [](char c) { return c == '\'' || c == '"'; });
  const std::string_view slant = piece.style[SvgProperty::kFontStyle];
  const double size = piece.style.fontSize;
  TextSource source{piece.text, std::move(font), size * millimetres / kPoint};
  const double weight = NumberScanner(piece.style[SvgProperty::kFontWeight]).Next().value_or(400);
  source.weight = static_cast<int>(weight);
  source.italic = slant == "italic" || slant == "oblique";
  source.stretch = ValueOf(piece.style, SvgProperty::kFontStretch);
  source.axes = AxesOf(piece.style);
  source.features = FeaturesOf(piece.style);
  if (size > 0) {
    source.spacing = piece.spacing / size;
    source.wordSpacing = SpacingOf(piece.style, SvgProperty::kWordSpacing) / size;
  }
  source.align = piece.align;
  source.run = piece.run;
  return source;
}
