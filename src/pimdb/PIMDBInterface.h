#pragma once

#include <map>
#include <string>
#include <tuple>
#include <utility>
#include <vector>

#include "pimdb/PimDbTypes.h"

namespace velto::ProductsPanel {

class PIMDBPass;

// What the panel asks the database of installed products. An object has a session of its own,
// unless a pass is under way: make one where it is needed and let it go soon.
//
// A platform is the catalogue's text, such as "OSX10-64". What can't be answered is false or empty,
// and every reason but "not installed" goes to the log.
class PIMDBInterface {
 public:
  explicit PIMDBInterface(DBOpenMode mode);
  ~PIMDBInterface();
  PIMDBInterface(const PIMDBInterface&) = delete;
  PIMDBInterface& operator=(const PIMDBInterface&) = delete;

  static ZVProcessorFamily platformToProcessorFamilyEnum(const std::string& platform);

  // An empty language stands for any.
  bool isProductInstalledInLanguage(const std::string& sapCode, const std::string& version,
                                    const std::string& platform, const std::string& language) const;
  // Here a part of a language's name matches too: "en" finds "en_US".
  std::vector<std::string> versionsInstalledInLanguage(const std::string& sapCode,
                                                       const std::string& language,
                                                       const std::string& platform) const;
  std::string getInstalledDirectory(const std::string& sapCode, const std::string& version,
                                    const std::string& platform) const;
  // With all tokens replaced.
  std::string getAppLaunchPath(const std::string& sapCode, const std::string& version,
                               const std::string& platform) const;
  std::string getInstalledBuildVersion(const std::string& sapCode, const std::string& version,
                                       const std::string& platform) const;

 private:
  // Code, version or language, and the processor family.
  using Question = std::tuple<std::string, std::string, ZVProcessorFamily>;
  friend class PIMDBPass;

  // Asks only what the pass doesn't know yet.
  template <typename Answer>
  Answer answerOf(const Question& question, Answer (PIMDBInterface::*ask)(const Question&) const,
                  std::map<Question, Answer> PIMDBPass::*known) const;
  bool isInstalled(const Question& product) const;
  std::vector<std::string> installedVersions(const Question& product) const;
  bool getProductMetaInfo(const std::string& sapCode, const std::string& version,
                          const std::string& platform, ProductMetaInfoKey key,
                          std::string& value) const;

  PIMDBPass* const pass;            // null for none
  const char* sessionId = nullptr;  // null when the database can't be opened
};

// One pass over many products. It begins by reading all that the database says about them, from
// which its thread's questions are answered while it lives. Other programs change the database at
// any time, so nothing may outlast the pass, and the next one begins anew.
class PIMDBPass {
 public:
  PIMDBPass();
  ~PIMDBPass();
  PIMDBPass(const PIMDBPass&) = delete;
  PIMDBPass& operator=(const PIMDBPass&) = delete;

 private:
  friend class PIMDBInterface;

  // These answers depend on the product's folders too. None is looked for twice.
  std::map<PIMDBInterface::Question, bool> installed;
  std::map<PIMDBInterface::Question, std::vector<std::string>> versions;
  PIMDBPass* const outer;
  const char* sessionId = nullptr;
};

}  // namespace velto::ProductsPanel
