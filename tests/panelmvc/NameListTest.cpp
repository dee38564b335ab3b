/*
 * Walks lists of names with an iterator that has a place before the first name and one behind the
 * last, and checks that reading at either of them throws with advice on how to go on.
 */
#include "panelmvc/NameList.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <map>
#include <stdexcept>

namespace PanelMVC::Patterns {
namespace {

using testing::ThrowsMessage;

// The two messages tell the ends apart: before the first name one has to move on, behind the last
// one only starting over helps.
constexpr char kNeedsMove[] = "Iterator is out of range. Please use moveNext() method.";
constexpr char kNeedsReset[] = "Iterator is out of range. Please use reset() method.";

TEST(NameList, IsWalkedFromBeforeItsFirstNameToBehindItsLast) {
  const PlainNameList names({"B", "A"});
  const auto name = names.getIterator();
  // The second walk shows that reset() leads back to the very beginning, where reading fails as it
  // did at first.
  for (int walk = 0; walk < 2; ++walk) {
    EXPECT_THAT([&] { name->getCurrent(); }, ThrowsMessage<std::out_of_range>(kNeedsMove));
    EXPECT_TRUE(name->moveNext());
    EXPECT_EQ(name->getCurrent(), "B");
    EXPECT_TRUE(name->moveNext());
    EXPECT_EQ(**name, "A");
    EXPECT_FALSE(name->moveNext());
    // Moving on at the end stays there and doesn't wrap round to "B".
    EXPECT_FALSE(name->moveNext());
    EXPECT_THAT([&] { name->getCurrent(); }, ThrowsMessage<std::out_of_range>(kNeedsReset));
    name->reset();
  }
}

TEST(NameList, MayBeEmpty) {
  const PlainNameList names;
  const auto name = names.getIterator();
  EXPECT_FALSE(name->moveNext());
  // After the failed move an empty list counts as walked to its end, hence the advice to reset.
  EXPECT_THAT([&] { name->getCurrent(); }, ThrowsMessage<std::out_of_range>(kNeedsReset));
}

TEST(NameList, TakesOnlyIteratorsOfItsKind) {
  PlainNameList names({"A"});
  // Made without a list, it has nothing to walk until setIterator() ties it to one.
  const PlainNameList::IteratorImplement name;
  EXPECT_THAT([&] { name.moveNext(); },
              ThrowsMessage<std::runtime_error>("Begin iterator is null."));
  PlainNameList::IteratorImplement own;
  names.setIterator(own);
  EXPECT_TRUE(own.moveNext());
  names.get().push_back("B");
  // The iterator stood on what was the last name when "B" was added, and still reaches it: the end
  // isn't fixed when the iterator is set.
  EXPECT_TRUE(own.moveNext());
  EXPECT_EQ(own.getCurrent(), "B");

  const std::map<std::string, int*> map;
  // The iterator over a map's keys is of another class, so it is refused instead of being pointed
  // at this list.
  EXPECT_THROW(names.setIterator(*listKeys(map)->getIterator()), std::bad_cast);
}

}  // namespace
}  // namespace PanelMVC::Patterns
