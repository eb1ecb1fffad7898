#include "drawing/files/svg/XmlTree.h"

#include <QXmlStreamReader>
#include <algorithm>
#include <charconv>
#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "base/Utf8.h"
#include "drawing/files/svg/XmlEntities.h"
#include "host/VGTypes.h"

namespace {

struct Prefix {  // with its colon
  QString written;
  QString usual;
};

QString UsualPrefix(QStringView address) {
  if (address == u"http://www.w3.org/2000/svg") return {};
  if (address == u"http://www.w3.org/1999/xlink") return "xlink:";
  if (address == u"http://www.inkscape.org/namespaces/inkscape") return "inkscape:";
  if (address.startsWith(u"http://sodipodi.sourceforge.net/")) return "sodipodi:";
  return "other:";
}

QString WithoutComments(QStringView style) {
  QString clean;
  for (qsizetype start; (start = style.indexOf(u"/*")) >= 0;) {
    clean += style.first(start);
    const qsizetype end = style.indexOf(u"*/", start + 2);
    style = end < 0 ? QStringView() : style.sliced(end + 2);
  }
  return clean += style;
}

class TreeReader {
 public:
  TreeReader(std::string_view document, std::pmr::memory_resource& memory,
             std::deque<XmlNode>& nodes)
      : memory_(memory),
        nodes_(nodes),
        xml_(QByteArray::fromRawData(document.data(), static_cast<qsizetype>(document.size()))),
        ampersands_(std::count(document.begin(), document.end(), '&')) {
    xml_.setNamespaceProcessing(false);  // many files use prefixes that they don't declare
    xml_.setEntityExpansionLimit(kLongestEntity);
  }

  // Returns the line of the first mistake, or 0.
  std::int64_t Read() {
    while (!xml_.atEnd()) {
      switch (xml_.readNext()) {
        case QXmlStreamReader::DTD:
          CheckEntities();
          break;
        case QXmlStreamReader::StartElement:
          Open();
          break;
        case QXmlStreamReader::EndElement:
          Close();
          break;
        case QXmlStreamReader::Characters:
          AddText();
          break;
        default:
          break;
      }
    }
    return xml_.hasError() ? xml_.lineNumber() : 0;
  }

 private:
  static constexpr int kLongestEntity = 1000;

  struct OpenNode {
    XmlNode* node;
    XmlNode* lastChild = nullptr;
    bool keepsBlanks;
  };

  // A few short entities, repeated often enough, would still fill the memory.
  void CheckEntities() const {
    constexpr std::ptrdiff_t kMostUses = 20'000;
    if (!xml_.entityDeclarations().isEmpty() && ampersands_ > kMostUses) {
      throw HostError("The file repeats its entities too often to be opened.");
    }
  }

  void Open() {
    if (open_.size() >= kDeepestNesting)
      throw HostError("The file is nested too deep to be opened.");
    const QXmlStreamAttributes attributes = xml_.attributes();
    for (const QXmlStreamAttribute& attribute : attributes) LearnPrefix(attribute);

    XmlNode& node = Add(Name(xml_.qualifiedName()));
    const auto count = static_cast<std::size_t>(attributes.size());
    auto* copies = static_cast<XmlAttribute*>(
        memory_.allocate(count * sizeof(XmlAttribute), alignof(XmlAttribute)));
    for (std::size_t i = 0; i < count; ++i) {
      const QXmlStreamAttribute& attribute = attributes[static_cast<qsizetype>(i)];
      const std::string_view name = Name(attribute.qualifiedName());
      new (copies + i) XmlAttribute{
          name, name == "style" ? CopyStyle(attribute.value()) : Copy(attribute.value())};
    }
    node.attributes = {copies, count};
    const bool keepsBlanks =
        node.name == "text" || node.name == "style" || (!open_.empty() && open_.back().keepsBlanks);
    open_.push_back({&node, nullptr, keepsBlanks});
  }

  void Close() { open_.pop_back(); }

  void AddText() {
    if (open_.empty() || (xml_.isWhitespace() && !open_.back().keepsBlanks)) return;
    const bool isStyle = open_.back().node->name == "style";
    Add({}).text = isStyle ? CopyStyle(xml_.text()) : Copy(xml_.text());
  }

  XmlNode& Add(std::string_view name) {
    XmlNode& node = nodes_.emplace_back();
    node.name = name;
    if (open_.empty()) return node;
    OpenNode& parent = open_.back();
    node.parent = parent.node;
    (parent.lastChild ? parent.lastChild->next : parent.node->firstChild) = &node;
    parent.lastChild = &node;
    return node;
  }

  void LearnPrefix(const QXmlStreamAttribute& attribute) {
    const QStringView name = attribute.qualifiedName();
    if (!name.startsWith(u"xmlns:")) return;
    const QString written = name.mid(6).toString() + ':';
    const auto isKnown = [&](const Prefix& prefix) { return prefix.written == written; };
    if (std::any_of(prefixes_.begin(), prefixes_.end(), isKnown)) return;
    prefixes_.push_back({written, UsualPrefix(attribute.value())});
  }

  std::string_view Name(QStringView qualified) {
    for (const Prefix& prefix : prefixes_) {
      if (prefix.written == prefix.usual || !qualified.startsWith(prefix.written)) continue;
      return Copy(QString(prefix.usual + qualified.mid(prefix.written.size()).toString()));
    }
    return Copy(qualified);
  }

  std::string_view CopyStyle(QStringView style) {
    style = style.trimmed();
    // The comment before a CDATA section often ends in it.
    if (style.startsWith(u"*/")) style = style.sliced(2);
    return style.contains(u"/*") ? Copy(WithoutComments(style)) : Copy(style);
  }

  std::string_view Copy(QStringView text) {
    const auto length = static_cast<std::size_t>(text.size());
    auto* copy = static_cast<char*>(memory_.allocate(length, 1));
    char16_t seen = 0;
    for (std::size_t i = 0; i < length; ++i) {
      const char16_t character = text.utf16()[i];
      seen |= character;
      copy[i] = static_cast<char>(character);
    }
    if (seen < 0x80) return {copy, length};
    const QByteArray utf8 = text.toUtf8();
    const auto bytes = static_cast<std::size_t>(utf8.size());
    auto* longer = static_cast<char*>(memory_.allocate(bytes, 1));
    std::copy_n(utf8.data(), bytes, longer);
    return {longer, bytes};
  }

  std::pmr::memory_resource& memory_;
  std::deque<XmlNode>& nodes_;
  QXmlStreamReader xml_;
  std::ptrdiff_t ampersands_;
  std::vector<OpenNode> open_;
  std::vector<Prefix> prefixes_;
};

bool IsForbidden(std::uint32_t character) {
  const bool isBlank = character == '\t' || character == '\n' || character == '\r';
  const bool isHalfOfPair = character >= 0xD800 && character < 0xE000;
  return (character < ' ' && !isBlank) || isHalfOfPair || character == 0xFFFE ||
         character == 0xFFFF || character > 0x10FFFF;
}

// Returns the length of a character that XML forbids, or 0 when the text begins with another one.
// It may be given by its number, as in "&#3;".
std::size_t ForbiddenAtStart(std::string_view text, bool isUtf8) {
  if (text.starts_with("&#")) {
    const bool isHex = text.starts_with("&#x");
    const char* const digits = text.data() + (isHex ? 3 : 2);
    const char* const end = text.data() + text.size();
    std::uint32_t character = 0;  // It stays so, and is forbidden, when the number is too large.
    const char* const after = std::from_chars(digits, end, character, isHex ? 16 : 10).ptr;
    const bool isNumber = after != digits && after != end && *after == ';';
    return isNumber && IsForbidden(character) ? after + 1 - text.data() : 0;
  }
  const auto byte = [&](std::size_t i) { return static_cast<unsigned char>(text[i]); };
  if (byte(0) >= 0x80 && !isUtf8) return 0;
  std::string_view rest = text;
  if (const std::optional<char32_t> character = TakeCharacter(rest))
    return IsForbidden(*character) ? text.size() - rest.size() : 0;
  const bool isHalfOfPair =
      text.size() > 2 && byte(0) == 0xED && byte(1) >> 5 == 5 && byte(2) >> 6 == 2;
  return isHalfOfPair ? 3 : 0;
}

std::string WithoutForbidden(std::string_view document) {
  const std::string declaration = FoldCase(document.substr(0, 100));
  const bool isUtf8 = declaration.find("encoding") == declaration.npos ||
                      declaration.find("utf-8") != declaration.npos;
  std::string allowed;
  while (!document.empty()) {
    const std::size_t length = ForbiddenAtStart(document, isUtf8);
    if (length == 0) allowed += document.front();
    document.remove_prefix(std::max<std::size_t>(length, 1));
  }
  return allowed;
}

// The name of the first element, also of one that can't be read. It is empty when there is none.
std::string FirstElement(std::string_view document) {
  std::string narrow;  // UTF-16 pads ASCII with zeros
  std::ranges::remove_copy(document, std::back_inserter(narrow), '\0');
  std::size_t at = narrow.find('<');
  while (at < narrow.size() - 1 && (narrow[at + 1] == '!' || narrow[at + 1] == '?')) {
    const bool isComment = narrow.compare(at, 4, "<!--") == 0;
    at = narrow.find('<', isComment ? narrow.find("-->", at) : at + 1);
  }
  if (at == narrow.npos) return {};
  return narrow.substr(at + 1, narrow.find_first_of(" \t\r\n/>", at) - at - 1);
}

}  // namespace

XmlTree::XmlTree(std::string_view document) {
  std::int64_t damagedLine = Read(document);
  // Inkscape writes characters that XML forbids into what it makes of some PDF files. UTF-16 would
  // come apart without its zeros.
  if (damagedLine > 0 && document.find('\0') == document.npos) {
    const std::string allowed = WithoutForbidden(document);
    if (allowed.size() < document.size()) damagedLine = Read(allowed);
  }
  if (damagedLine > 0) {
    // Behind many a link to a drawing lies a web page.
    const std::string first = FirstElement(document);
    if (!first.empty() && !first.ends_with("svg")) throw HostError("This file holds no drawing.");
    throw HostError("The file is damaged and can't be read beyond line " +
                    std::to_string(damagedLine) +
                    ": open it in Inkscape, check that nothing is missing, and save it there.");
  }
}

std::int64_t XmlTree::Read(std::string_view document) {
  nodes_.clear();
  RequireFewNestedEntities(document);
  return TreeReader(document, memory_, nodes_).Read();
}
