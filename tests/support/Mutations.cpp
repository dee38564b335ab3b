/*
 * Makes damaged copies of a document and hands them one by one to the test's function. The number
 * of a copy seeds its random generator, which draws the kinds of damage and the places that they
 * hit. While the function runs, `current` points to the copy, so that a sanitizer's death callback
 * can print it.
 */
#include "tests/support/Mutations.h"

#include <gtest/gtest.h>
#include <sanitizer/common_interface_defs.h>

#include <algorithm>
#include <cstdio>
#include <iterator>
#include <random>
#include <span>

#include "tests/support/Patience.h"

// This function exists only where a sanitizer is in use.
#pragma weak __sanitizer_set_death_callback

namespace test {
namespace {

// The single NUL needs the constructor with a count, since a string made from a literal would end
// before it.
const std::string kStrangeValues[] = {
    "",
    " ",
    "0",
    "-1",
    "1e999",
    "2147483648",
    "99999999999999999999",
    "true",
    "/",
    "../../..",
    "a/../../b",
    "[InstallDir]",
    "%s%n",
    "{0}{1}",
    "' OR 1=1 --",
    "&lt;a&gt;&amp;",
    "<a><b/></a>",
    "]]>",
    ",;:|.-_",
    "1.2.3.4.5.6.7.8.9",
    "\xc3\xa9\xe2\x82\xac\xf0\x9f\x98\x80",
    "\xff\xfe",
    std::string(1, '\0'),
    std::string(10'000, 'x'),
};

const std::string* current = nullptr;

void printCurrent() {
  if (current) std::fprintf(stderr, "Died of this document:\n%s\n", current->c_str());
}

class Mutator {
 public:
  explicit Mutator(int number) : random(static_cast<unsigned>(number)) {}

  std::string damage(std::string text) {
    // A kind that is listed more often is drawn more often: about three of seven draws replace a
    // value.
    static constexpr Kind kInMarkup[] = {
        &Mutator::replaceValue,  &Mutator::replaceValue,  &Mutator::replaceValue,
        &Mutator::removeElement, &Mutator::doubleElement, &Mutator::changeByte,
        &Mutator::cutOff,
    };
    // Binary data has everything at a fixed place, so most kinds of damage keep that.
    static constexpr Kind kInBinary[] = {&Mutator::changeByte, &Mutator::changeByte,
                                         &Mutator::overwrite, &Mutator::cutOff};
    // This is decided before the first damage, so a NUL that a replacement brings into markup
    // doesn't change the kinds.
    const bool isBinary = text.find('\0') != std::string::npos;
    const std::span<const Kind> kinds = isBinary ? std::span<const Kind>(kInBinary) : kInMarkup;
    // One to three kinds are applied. An empty text ends the loop, because below(0) would divide
    // by zero.
    for (std::size_t left = 1 + below(3); left > 0 && !text.empty(); --left) {
      (this->*kinds[below(kinds.size())])(text);
    }
    return text;
  }

 private:
  using Kind = void (Mutator::*)(std::string&);

  std::size_t below(std::size_t end) { return random() % end; }

  // A value is what stands between two marks: the text of an element, an attribute, a name.
  void replaceValue(std::string& text) {
    constexpr char kMarks[] = "<>\"'=/ \n";
    // The search may start inside a value, and then only the rest of it is replaced: in k="12", a
    // start at index 4 replaces just the 2. If only marks follow, the text stays as it is.
    const std::size_t begin = text.find_first_not_of(kMarks, below(text.size()));
    if (begin == std::string::npos) return;
    const std::size_t end = std::min(text.find_first_of(kMarks, begin), text.size());
    text.replace(begin, end - begin, kStrangeValues[below(std::size(kStrangeValues))]);
  }

  void removeElement(std::string& text) {
    const auto [begin, length] = element(text);
    text.erase(begin, length);
  }
  void doubleElement(std::string& text) {
    const auto [begin, length] = element(text);
    text.insert(begin, text.substr(begin, length));
  }
  // Returns the begin and the length of any element. In a text without markup, it is any part.
  std::pair<std::size_t, std::size_t> element(const std::string& text) {
    const std::size_t start = below(text.size());
    const std::size_t begin = text.find('<', start);
    if (begin == std::string::npos) return {start, below(text.size() - start) + 1};
    const std::size_t nameEnd = std::min(text.find_first_of(" />", begin), text.size());
    // The first closing tag of that name counts, so an element that contains another of the same
    // name ends at the inner one.
    const std::string closing = "</" + text.substr(begin + 1, nameEnd - begin - 1) + ">";
    const std::size_t end = text.find(closing, nameEnd);
    if (end != std::string::npos) return {begin, end + closing.size() - begin};
    // Without a closing tag, the element is this tag alone, or the rest of the text if the tag
    // never ends.
    return {begin, std::min(text.find('>', begin), text.size() - 1) + 1 - begin};
  }

  void overwrite(std::string& text) {
    const std::string& value = kStrangeValues[below(std::size(kStrangeValues))];
    const std::size_t begin = below(text.size());
    // Both lengths are limited to the rest of the text, so its size stays the same: with 3 bytes
    // left, a value of 5 gives only its first 3.
    text.replace(begin, value.size(), value, 0, text.size() - begin);
  }
  void changeByte(std::string& text) { text[below(text.size())] = static_cast<char>(below(256)); }
  void cutOff(std::string& text) {
    // Three of four draws leave the text whole. A cut can also leave nothing.
    if (below(4) == 0) text.resize(below(text.size()));
  }

  std::mt19937 random;
};

}  // namespace

void forEachMutation(const std::string& document, int count,
                     const std::function<void(const std::string&)>& use) {
  count *= patience();
  // The weak function has a null address in a build without a sanitizer.
  if (__sanitizer_set_death_callback) __sanitizer_set_death_callback(printCurrent);
  for (int number = 0; number < count && !testing::Test::HasFatalFailure(); ++number) {
    SCOPED_TRACE("mutation " + std::to_string(number));
    // Each copy has a generator of its own, so a longer run begins with the same copies as a short
    // one.
    const std::string damaged = Mutator(number).damage(document);
    current = &damaged;
    use(damaged);
    current = nullptr;
  }
}

}  // namespace test
