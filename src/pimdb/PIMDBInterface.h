#pragma once

#include <map>
#include <string>
#include <tuple>
#include <utility>
#include <vector>

#include "pimdb/PimDbTypes.h"

namespace velto::ProductsPanel {

class PIMDBPass;

// Tells the panel what is installed, from the database of installed products, and never changes
// that. Each object opens a database session of its own, so it shouldn't live long. But one that is
// made with DB_READ_ONLY while a `PIMDBPass` lives on the same thread uses the session of that one.
//
// A platform is the catalogue's text, such as "OSX10-64". A question that can't be answered gives
// false or an empty result, as for a product that isn't installed. Failures go to the log.
class PIMDBInterface {
 public:
  // Opens a database session, or uses that of the thread's `PIMDBPass` if there is one. Always pass
  // DB_READ_ONLY: this class has no functions that change the database.
  explicit PIMDBInterface(DBOpenMode mode);
  ~PIMDBInterface();
  PIMDBInterface(const PIMDBInterface&) = delete;
  PIMDBInterface& operator=(const PIMDBInterface&) = delete;

  // Returns the processor family of a platform, in any letter case: 32 bits for "WIN32", "OSX10"
  // and "OSX", else 64.
  static ZVProcessorFamily platformToProcessorFamilyEnum(const std::string& platform);

  // Whether the product version is installed in this language. `language` is a whole code, such as
  // "en_US"; an empty text stands for any. A version counts as installed when its stored status
  // says so and its folder is there, unless that or the application is in the Trash. But a version
  // doesn't count while a patch of it is installed, although the database still has both.
  bool isProductInstalledInLanguage(const std::string& sapCode, const std::string& version,
                                    const std::string& platform, const std::string& language) const;
  // Returns the versions of the product that are installed in this language, such as "en_US". A
  // part of its code is enough: "en" also finds "en_US", and an empty text finds all installed
  // versions. They count as installed as for `isProductInstalledInLanguage`.
  std::vector<std::string> versionsInstalledInLanguage(const std::string& sapCode,
                                                       const std::string& language,
                                                       const std::string& platform) const;
  // Returns the path of the folder in which the product version is installed, even if that was
  // moved since. Empty when the folder is missing, and when it or the application is in the Trash.
  std::string getInstalledDirectory(const std::string& sapCode, const std::string& version,
                                    const std::string& platform) const;
  // Returns the path that launches the product version. Tokens in it, such as "[InstallDir]", are
  // replaced. The path may lead nowhere, such as when the product's folder was deleted. Empty when
  // no path can be found out.
  std::string getAppLaunchPath(const std::string& sapCode, const std::string& version,
                               const std::string& platform) const;
  // Returns the build number that the database has for the product version, such as "13.0.1". Empty
  // when it has none. Doesn't check whether the version is still installed.
  std::string getInstalledBuildVersion(const std::string& sapCode, const std::string& version,
                                       const std::string& platform) const;

 private:
  // A question whose answer a `PIMDBPass` keeps: a product code, a text and a processor family. In
  // `PIMDBPass::installed` the text is the version that may be installed. In `PIMDBPass::versions`
  // it is the language in which versions are looked for.
  using Question = std::tuple<std::string, std::string, ZVProcessorFamily>;
  friend class PIMDBPass;

  // Returns the answer to the question from `known`, one of the maps of the thread's `PIMDBPass`.
  // If it isn't there yet, calls `ask` and keeps what that returns. Without a `PIMDBPass`, always
  // calls `ask`.
  template <typename Answer>
  Answer answerOf(const Question& question, Answer (PIMDBInterface::*ask)(const Question&) const,
                  std::map<Question, Answer> PIMDBPass::*known) const;
  // Whether the version is installed, and no patch of it.
  bool isInstalled(const Question& product) const;
  // Whether the version's own record says that it is installed, and its folder is there.
  bool isRecordedAsInstalled(const Question& product) const;
  // Whether a patch of the version is installed, too. Then only the patch counts.
  bool isPatched(const Question& product) const;
  std::vector<std::string> installedVersions(const Question& product) const;
  bool getProductMetaInfo(const std::string& sapCode, const std::string& version,
                          const std::string& platform, ProductMetaInfoKey key,
                          std::string& value) const;

  // The `PIMDBPass` whose session this object uses. Null when it has its own.
  PIMDBPass* const pass;
  const char* sessionId = nullptr;  // the database session; null when it can't be opened
};

// Makes many questions about installed products fast. Create one on the stack before you ask them:
// it reads all products at once. As long as it lives, each `PIMDBInterface` that is made with
// DB_READ_ONLY on its thread is answered from that. What other programs change meanwhile isn't
// seen, so it has to end soon. The next one reads everything again.
class PIMDBPass {
 public:
  PIMDBPass();
  ~PIMDBPass();
  PIMDBPass(const PIMDBPass&) = delete;
  PIMDBPass& operator=(const PIMDBPass&) = delete;

 private:
  friend class PIMDBInterface;

  // Whether each product version that was asked about is installed, in whatever language. That
  // depends on its folder too, so the answer is kept here and the folder looked for only once.
  std::map<PIMDBInterface::Question, bool> installed;
  // For each product and language that was asked about, the installed versions.
  std::map<PIMDBInterface::Question, std::vector<std::string>> versions;
  // The `PIMDBPass` that this thread had before, and uses again after this one. Null for none.
  PIMDBPass* const outer;
  const char* sessionId = nullptr;
};

}  // namespace velto::ProductsPanel
