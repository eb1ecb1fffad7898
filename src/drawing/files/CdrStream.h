// A CorelDRAW file on its way to the library that reads it. What the library stumbles over reaches
// it in a form that it knows.
#pragma once

#include <librevenge-stream/librevenge-stream.h>

#include <map>
#include <memory>
#include <set>
#include <span>
#include <string>
#include <string_view>
#include <vector>

class CdrStream : public librevenge::RVNGStringStream {
 public:
  explicit CdrStream(std::string_view file);

  // What the library passes over in silence, such as "patterns".
  const std::set<std::string_view>& PassedOver() const { return passedOver_; }
  // It reports a fill with a picture, a texture or an unknown pattern as none.
  bool HasHiddenFills() const { return passedOver_.contains("patterns"); }
  bool HasParagraphs() const { return hasParagraphs_; }  // texts in frames
  // Those with letters. The library passes over one that it can't read. In older files none counts.
  int Texts() const { return texts_; }

  // CorelDRAW X4 writes gradients as X3 did, but the library expects those of X5 and gives up. This
  // is the whole file with its fills marked as those of X3. It is empty for other versions.
  std::string WithFillsOfX3();

  const unsigned char* read(unsigned long count, unsigned long& done) override;
  int seek(long offset, librevenge::RVNG_SEEK_TYPE from) override;
  long tell() override;
  bool isEnd() override;
  librevenge::RVNGInputStream* getSubStreamByName(const char* name) override;

 private:
  std::string ReadPart(const std::string& name);
  std::string RecordsOfOlderFile();
  void Prepare(std::string& records);
  void PrepareRecord(std::string_view name, std::span<char> record);
  std::span<char> ContentOf(std::span<char> record);

  std::string_view file_;
  std::unique_ptr<librevenge::RVNGStringStream> bare_;  // a prepared file that has no parts
  std::vector<std::string> dataParts_;                  // to which records refer by number
  std::map<std::string, std::string> parts_;            // that were looked into, by name
  unsigned version_ = 0;
  std::set<std::string_view> passedOver_;
  std::set<std::uint32_t> gradients_;  // the numbers of such fills
  bool hasParagraphs_ = false;
  int texts_ = 0;
};
