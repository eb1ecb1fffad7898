// An XML document as a tree. Nothing outside the document is ever opened, and what its entities
// expand to is limited.
#pragma once

#include <cstdint>
#include <deque>
#include <memory_resource>
#include <span>
#include <string_view>

inline constexpr int kDeepestNesting = 500;                  // levels of elements
inline constexpr int kDeepestGroups = kDeepestNesting - 10;  // leaves room for what is around them

struct XmlAttribute {
  std::string_view name;
  std::string_view value;
};

// Names are written with the usual prefixes, whatever the document calls them: none for SVG,
// "inkscape:", "sodipodi:" and "xlink:". Styles come without their comments.
struct XmlNode {
  std::string_view name;  // empty for a text node
  std::string_view text;
  std::span<const XmlAttribute> attributes;
  const XmlNode* parent = nullptr;
  const XmlNode* firstChild = nullptr;
  const XmlNode* next = nullptr;

  std::string_view Get(std::string_view attribute) const {  // empty when it is missing
    for (const XmlAttribute& one : attributes) {
      if (one.name == attribute) return one.value;
    }
    return {};
  }
};

class XmlTree {
 public:
  explicit XmlTree(std::string_view document);  // throws HostError with a sentence for the user
  const XmlNode& Root() const { return nodes_.front(); }
  const std::deque<XmlNode>& Nodes() const { return nodes_; }  // in the document's order

 private:
  // Returns the line of the first mistake, or 0.
  std::int64_t Read(std::string_view document);

  std::pmr::monotonic_buffer_resource memory_;
  std::deque<XmlNode> nodes_;
};
