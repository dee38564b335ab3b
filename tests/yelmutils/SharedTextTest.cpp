/*
 * One thread keeps setting a text to a short or a 100-character value while another copies it, and
 * each copy must equal one of the two in full, never a mixture.
 */
#include "yelmutils/SharedText.h"

#include <gtest/gtest.h>

#include <thread>

namespace YELMUtils {
namespace {

TEST(SharedTextThreads, ReadersGetOneOfTheWholeTexts) {
  const std::string shortText = "short", longText(100, 'x');
  SharedText shared(shortText);
  std::thread writer([&] {
    for (int i = 0; i < 2000; ++i) shared.set(i % 2 ? shortText : longText);
  });
  for (int i = 0; i < 2000; ++i) {
    SharedText copy;
    copy = shared;
    const std::string text = copy.get();
    EXPECT_TRUE(text == shortText || text == longText) << text;
  }
  writer.join();
  // The last i is 1999, which is odd, so shortText was set last.
  EXPECT_EQ(shared.get(), shortText);
}

}  // namespace
}  // namespace YELMUtils
