/*
 * Checks how StringUtils turns bytes into text and back, through GUIDs, Base64, URL escapes and
 * gzip. Several tests walk a table of inputs and expected outputs, and where a table holds a null
 * expectation, the call must fail and leave its text as it was. LogCapture gives the tests the log
 * lines that a refused call wrote. The gzip helper calls zlib directly, so the last test gets
 * input that doesn't come from StringUtils.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <zlib.h>

#include <memory>

#include "tests/support/LogCapture.h"
#include "yelmutils/Base64.h"
#include "yelmutils/StringUtils.h"

namespace StringUtils {
namespace {

using test::LogCapture;
using testing::ElementsAre;

TEST(StringUtilsCoding, EveryGuidIsNew) {
  std::string first, second;
  EXPECT_TRUE(GUIDString(first));
  EXPECT_TRUE(GUIDString(second));
  EXPECT_TRUE(MatchRegularExpression("^[0-9A-F]{8}(-[0-9A-F]{4}){3}-[0-9A-F]{12}$", first, true));
  EXPECT_NE(first, second);
}

TEST(StringUtilsCoding, ShortensGuids) {
  // The short form has "-" and "_" for the values 62 and 63 and no "=" at the end. FB EF BE is
  // four times the bits 111110, which is 62, hence "----". A lone digit makes a byte of its own,
  // so "1" is 01 and gives "AQ", and letters that are no hex digits count as zero.
  const std::pair<const char*, const char*> cases[] = {
      {"{00112233-4455-6677-8899-AABBCCDDEEFF}", "ABEiM0RVZneImaq7zN3u_w"},
      {"FBEFBE00-0000-0000-0000-000000000000", "----AAAAAAAAAAAAAAAAAA"},
      {"1", "AQ"},
      {"zz", "AA"},
  };
  for (const auto& [guid, expected] : cases) {
    std::string text = guid;
    EXPECT_TRUE(GUIDToBase64(text)) << guid;
    EXPECT_EQ(text, expected) << guid;
  }

  LogCapture log;
  // Without braces and dashes no digit is left, so the encoder gets no bytes and refuses; both it
  // and its caller log a line.
  std::string nothing = "{-}";
  EXPECT_FALSE(GUIDToBase64(nothing));
  EXPECT_EQ(nothing, "{-}");
  EXPECT_THAT(log.texts(), ElementsAre("Invalid arguments to utilEncodeDataInBase64.",
                                       "Failed to convert GUID to Base64"));
}

TEST(StringUtilsCoding, Base64OfEveryLengthReadsBack) {
  std::vector<unsigned char> bytes, decoded;
  for (int i = 0; i < 260; ++i) {
    // 7 and 256 have no common factor, so the first 256 rounds bring each byte value once.
    bytes.push_back(static_cast<unsigned char>(i * 7));
    std::string text;
    Base64Encode(bytes.begin(), bytes.end(), std::back_inserter(text));
    // Each group of three bytes, even one only begun, takes four characters: 1 byte gives 4, 4
    // bytes give 8.
    EXPECT_EQ(text.size(), (bytes.size() + 2) / 3 * 4);

    bool ok = false;
    decoded.clear();
    Base64Decode(text.begin(), text.end(), std::back_inserter(decoded), ok);
    EXPECT_TRUE(ok);
    EXPECT_EQ(decoded, bytes);
  }
}

TEST(StringUtilsCoding, EncodingAppendsAndDecodingReplaces) {
  std::string text = "data:";
  EXPECT_TRUE(EncodeDataInBase64("abc", 3, text));
  // FB FF splits into 62, 63 and 60, which are "+", "/" and "8" in the standard alphabet, unlike
  // that of the short GUIDs.
  EXPECT_TRUE(EncodeDataInBase64("\xFB\xFF", 2, text));
  EXPECT_TRUE(EncodeDataInBase64("a", 1, text));
  EXPECT_EQ(text, "data:YWJj+/8=YQ==");
  EXPECT_TRUE(DecodeBase64Data("YWJj", 4, text));
  EXPECT_EQ(text, "abc");
}

TEST(StringUtilsCoding, DecodesWhatOthersWrite) {
  // Characters outside the alphabet are skipped, "-" among them, while "_" counts as six zero
  // bits: "YWJ_" ends in 01000000, which is "@". Padding closes a group and another may follow. A
  // group that stays incomplete, or has "=" in its first two places or before a letter, fails the
  // whole text.
  const std::pair<const char*, const char*> cases[] = {
      {"YW Jj\n", "abc"}, {"-Y.W\x80J\x7Fj{", "abc"},
      {"YQ==YQ==", "aa"}, {"YWI=YWJj", "ababc"},
      {"YWJ_", "ab@"},    {"\n", ""},
      {"YWJ", nullptr},   {"YWJjY", nullptr},
      {"Y===", nullptr},  {"=WJj", nullptr},
      {"YW=j", nullptr},  {"YQ==Y=Jj", nullptr},
  };
  for (const auto& [text, expected] : cases) {
    LogCapture log;
    std::string bytes = "before";
    // The length passed is 1 for each text, yet the whole text is expected back, so it doesn't
    // bound the reading.
    EXPECT_EQ(DecodeBase64Data(text, 1, bytes), expected != nullptr) << text;
    EXPECT_EQ(bytes, expected ? expected : "before") << text;
    EXPECT_EQ(log.has(40, "Failed to decode from base 64."), expected == nullptr) << text;
  }
}

TEST(StringUtilsCoding, DecodesIntoANewArray) {
  unsigned char* buffer = nullptr;
  int size = -1;
  ASSERT_TRUE(DecodeBase64Data("AGI=", 4, &buffer, size));
  // The decoder allocates the array and the caller must free it with delete[].
  const std::unique_ptr<unsigned char[]> owner(buffer);
  ASSERT_EQ(size, 2);
  EXPECT_EQ(buffer[0], 0);
  EXPECT_EQ(buffer[1], 'b');

  // A null buffer asks for the size alone.
  EXPECT_TRUE(DecodeBase64Data("AGIB", 4, nullptr, size));
  EXPECT_EQ(size, 3);
  EXPECT_FALSE(DecodeBase64Data("A", 1, &buffer, size));
  // Success with no bytes stores a size of 0 but leaves the pointer alone, so a caller must not
  // take it for a new array.
  EXPECT_TRUE(DecodeBase64Data("\n", 1, &buffer, size));
  EXPECT_EQ(size, 0);
  EXPECT_EQ(buffer, owner.get()) << "without bytes there is no array";
}

TEST(StringUtilsCoding, Base64RefusesMissingArguments) {
  LogCapture log;
  std::string out = "before";
  EXPECT_FALSE(EncodeDataInBase64(nullptr, 1, out));
  EXPECT_FALSE(EncodeDataInBase64("a", 0, out));
  EXPECT_FALSE(DecodeBase64Data(nullptr, 1, out));
  EXPECT_FALSE(DecodeBase64Data("YWJj", 0, out));
  EXPECT_EQ(out, "before");
  EXPECT_THAT(log.texts(), ElementsAre("Invalid arguments to utilEncodeDataInBase64.",
                                       "Invalid arguments to utilEncodeDataInBase64.",
                                       "Invalid arguments to utilDecodeBase64Data.",
                                       "Invalid arguments to utilDecodeBase64Data."));
}

TEST(StringUtilsCoding, EscapesForAUrlQuery) {
  const std::string plain = "azAZ09-._~";
  // A space becomes %20 and not "+", and the euro sign is escaped as its three UTF-8 bytes.
  std::string text = plain + " &%+/:?#[]@$,;=!'()*\"<>\n\u20AC";
  const std::string original = text;
  EXPECT_TRUE(GetURLEncodedString(text));
  EXPECT_EQ(text, plain +
                      "%20%26%25%2B%2F%3A%3F%23%5B%5D%40%24%2C%3B%3D%21%27%28%29%2A%22%3C%3E%0A"
                      "%E2%82%AC");
  EXPECT_TRUE(GetURLDecodedString(text));
  EXPECT_EQ(text, original);

  // The byte FF can't occur in UTF-8, so the text is refused before anything in it changes.
  std::string noText = "a b\xFF";
  EXPECT_FALSE(GetURLEncodedString(noText));
  EXPECT_EQ(noText, "a b\xFF");
}

TEST(StringUtilsCoding, UnescapesAUrlQuery) {
  // An escape needs exactly two hex digits, without the sign or "0x" that C's number functions
  // would accept. The resulting bytes must be valid UTF-8 too: a cut sequence, an overlong zero
  // and a surrogate are refused.
  const std::pair<const char*, const char*> cases[] = {
      {"", ""},
      {"a+b%2B%2b", "a b++"},
      {"%e2%82%AC", "\u20AC"},
      {"%", nullptr},
      {"a%4", nullptr},
      {"%4g", nullptr},
      {"%-1", nullptr},
      {"%0x41", nullptr},
      {"%E2%82", nullptr},
      {"%C0%80", nullptr},
      {"%ED%A0%80", nullptr},
  };
  for (const auto& [escaped, expected] : cases) {
    std::string text = escaped;
    EXPECT_EQ(GetURLDecodedString(text), expected != nullptr) << escaped;
    EXPECT_EQ(text, expected ? expected : escaped);
  }
}

// Adding 16 to the window bits makes zlib write a gzip header and trailer; 15 alone gives the zlib
// format.
std::string gzip(const std::string& text, int windowBits = 15 + 16) {
  z_stream stream{};
  EXPECT_EQ(deflateInit2(&stream, 9, Z_DEFLATED, windowBits, 8, Z_DEFAULT_STRATEGY), Z_OK);
  // deflateBound is an upper limit for the output, so one call with Z_FINISH is enough and the
  // rest is cut off afterwards.
  std::string compressed(deflateBound(&stream, text.size()), '\0');
  stream.next_in = reinterpret_cast<Bytef*>(const_cast<char*>(text.data()));
  stream.avail_in = static_cast<uInt>(text.size());
  stream.next_out = reinterpret_cast<Bytef*>(compressed.data());
  stream.avail_out = static_cast<uInt>(compressed.size());
  EXPECT_EQ(deflate(&stream, Z_FINISH), Z_STREAM_END);
  compressed.resize(stream.total_out);
  deflateEnd(&stream);
  return compressed;
}

TEST(StringUtilsCoding, GunzipsAsFarAsTheDataGo) {
  std::string text;
  for (int i = 0; i < 50000; ++i) text += std::to_string(i);
  const std::string compressed = gzip(text);
  std::string out;
  EXPECT_TRUE(GunzipString(compressed, out));
  EXPECT_EQ(out, text);
  // Equal letters shrink so far that the output size can't be guessed from that of the input.
  EXPECT_TRUE(GunzipString(gzip(std::string(5000000, 'a')), out));
  EXPECT_EQ(out, std::string(5000000, 'a'));

  EXPECT_TRUE(GunzipString(compressed.substr(0, compressed.size() / 2), out));
  EXPECT_GT(out.size(), text.size() / 4);
  EXPECT_THAT(text, testing::StartsWith(out));
  // Input that isn't gzip counts as success with an empty result, so callers can't tell it from
  // the return value.
  for (const std::string& other : {std::string(), std::string("no gzip data"), gzip(text, 15)}) {
    out = "before";
    EXPECT_TRUE(GunzipString(other, out));
    EXPECT_EQ(out, "");
  }
}

}  // namespace
}  // namespace StringUtils
