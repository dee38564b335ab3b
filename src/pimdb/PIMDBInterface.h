#pragma once

#include <string>
#include <vector>

#include "pimdb/PimDbTypes.h"

namespace velto::ProductsPanel {

// What the panel asks the database of installed products. An object has a session of its own: make
// one where it is needed and let it go soon.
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
  bool getProductMetaInfo(const std::string& sapCode, const std::string& version,
                          const std::string& platform, ProductMetaInfoKey key,
                          std::string& value) const;

  const char* sessionId = nullptr;  // null when the database can't be opened
};

}  // namespace velto::ProductsPanel
