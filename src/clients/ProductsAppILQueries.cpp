/*
 * Asks the interface layer what is installed, where, and whether there is room for more. Each
 * question is a constant `Query`, which names the message and says what a usable reply contains.
 * Building an `Answer` from it sends the request and judges the reply, and the method then reads
 * the result from that object. An unusable reply reads as an empty text or false, so a plain "no"
 * and a missing answer look alike. `isNonZorbProdInstalled` and `checkErrorInInstallLoc` return
 * whether there was an answer, and give the result through a parameter.
 */
#include "clients/JobDocument.h"
#include "clients/ProductsAppIL.h"
#include "yelmutils/Log.h"
#include "yelmutils/StringUtils.h"

namespace velto::ProductsPanel {

namespace {

// A question to the interface layer, and what a reply must contain to be usable.
struct Query {
  const char* message;
  // Where the answer is in the reply. Null when the caller reads the reply itself.
  const char* value;
  // A path that must be found in the reply. When null, every reply that passes the error test is
  // usable.
  const char* requiredNode = nullptr;
  // What the log calls the question when `requiredNode` is missing. Null if nothing is logged.
  const char* loggedName = nullptr;
  // When false, `isError` isn't asked, and the required node alone decides whether the reply is
  // usable.
  bool isErrorTested = true;
};

constexpr char kInstalled[] = "/result/installed";

// Requires no node: a reply without `disk_space` is usable but has an empty value, which becomes
// -1.
constexpr Query kFreeDiskSpace{"getFreeDiskSpace", "//result/disk_space"};
constexpr Query kProdInstalledInLang{"getIfProdInstalledInLang", kInstalled, "/result",
                                     "isProdInstalledInLang"};
constexpr Query kProdInstalled{"getIfProdInstalled", kInstalled, "/result", "isProdInstalled"};
constexpr Query kProdPartiallyInstalled{"getIfProdPartiallyInstalled", kInstalled, "/result",
                                        "isProdPartiallyInstalled"};
constexpr Query kNonZorbProdInstalled{"getIfNonZorbProdInstalled", kInstalled, "/*"};
// The error test is off: a reply that has `/result` is read for codes even if it also reports an
// error.
constexpr Query kInstalledPayloads{"getInstalledPayloads", "//result/installedVeltoCode", "/result",
                                   "getInstalledPayloads", false};
// The value is itself the required node, so a reply without it is logged instead of passing
// silently as "not patched".
constexpr Query kPatchApplied{"isPatchApplied", "//result/patchApplied", "//result/patchApplied",
                              "isPatchApplied", false};
constexpr Query kInstalledDirectory{"getProductInstalledDirectoryForProduct", "//result/installDir",
                                    "/result", "getProductInstalledDirectoryForProduct"};
// Has no path for a value, so `value()` and `isTrue()` must not be used with this question.
constexpr Query kInstallLocation{"checkErrorInInstallLoc", nullptr, "/result",
                                 "browseForPreferenceInstallLocation"};
// Has no name for the log, because the method that asks it logs the failure together with the
// reply.
constexpr Query kMediaSignature{"getMediaSignatureOfInstalledPayload", "/output/mediaSignature"};

// One request and its judged reply. `isTrue()` accepts exactly the text "true"; "1" or "True"
// count as false.
struct Answer {
  Answer(ProductsAppIL& layer, const Query& query, const std::string& arguments)
      : query(query), text(layer.sendMessageSync(query.message, arguments)), reply(text) {
    // Returns with `isUsable` still false, and before the log below: an error reply leaves no
    // entry here, only a missing node does.
    if (query.isErrorTested && reply.isError()) return;
    isUsable = query.requiredNode == nullptr || reply.has(query.requiredNode);
    if (!isUsable && query.loggedName) {
      PANEL_LOG(Error, "ProductsAppIL_BL", "%s returned error", query.loggedName);
    }
  }

  // Empty also when the reply isn't usable.
  std::string value() { return isUsable ? reply.value(query.value) : ""; }
  // False also when the reply isn't usable.
  bool isTrue() { return value() == "true"; }

  // A reference, so the `Query` must outlive the object. The constants above do.
  const Query& query;
  // Must stay declared before `reply`, which is built from it: members are initialized in the
  // order of their declaration.
  const std::string text;
  JobReply reply;
  bool isUsable = false;
};

}  // namespace

std::int64_t ProductsAppIL::getFreeDiskSpace(const std::string& path) {
  const std::string space =
      Answer(*this, kFreeDiskSpace, JobDocument().add("installpath", path).text()).value();
  // -1 keeps "unknown" apart from a full disk: "0" gives 0, and only an empty text gives -1.
  return space.empty() ? -1 : StringUtils::NativeStringToLong(space);
}

bool ProductsAppIL::isProdInstalledInLang(const std::string& productCode,
                                          const std::string& language) {
  return Answer(*this, kProdInstalledInLang,
                JobDocument().add("veltoCode", productCode).add("langCode", language).text())
      .isTrue();
}

bool ProductsAppIL::isProdInstalled(const std::string& productCode) {
  return Answer(*this, kProdInstalled, JobDocument().add("veltoCode", productCode).text()).isTrue();
}

bool ProductsAppIL::isProdPartiallyInstalled(const std::string& productCode) {
  return Answer(*this, kProdPartiallyInstalled, JobDocument().add("veltoCode", productCode).text())
      .isTrue();
}

bool ProductsAppIL::isNonZorbProdInstalled(bool& installed, std::string& installFolder,
                                           const std::string& msiProductCode,
                                           const std::string& bundleID,
                                           const std::string& bundleVersion,
                                           const std::string& bundleExtension,
                                           std::map<std::string, std::string>* fields) {
  JobDocument arguments;
  // Only what the caller knows is sent. With just a bundle id and a version, the request has two
  // elements, and none for the package code or the extension.
  for (const auto& [name, value] : YELMUtils::XmlFields{{"msiProductCode", msiProductCode},
                                                        {"bundleID", bundleID},
                                                        {"bundleVersion", bundleVersion},
                                                        {"bundleExt", bundleExtension}}) {
    if (!value.empty()) arguments.add(name, value);
  }
  Answer answer(*this, kNonZorbProdInstalled, arguments.text());
  // Nothing has been written to the caller's variables yet, so they are unchanged when there is no
  // answer.
  if (!answer.isUsable) return false;

  // A usable reply without the `installed` element sets this to false, and the method still
  // returns true.
  installed = answer.isTrue();
  YELMUtils::XMLParser& xml = answer.reply.document();
  xml.stringValueForXQuery("//result/installDir", installFolder);
  void* root = nullptr;
  // Entries with the same name are overwritten and others stay, so a map that is used again can
  // hold values from an earlier call.
  if (fields && xml.getRootNode(root)) {
    for (const auto& [name, value] : xml.getMapFromNode(root)) (*fields)[name] = value;
  }
  return true;
}

std::map<std::string, std::string> ProductsAppIL::getInstalledPayloads(
    const std::vector<std::string>& productCodes, bool includeUninstallState) {
  JobDocument arguments;
  arguments.add("includeUninstallState", includeUninstallState ? "true" : "false");
  // Each code becomes an element of its own with the same name.
  for (const std::string& code : productCodes) arguments.add("veltoCode", code);
  Answer answer(*this, kInstalledPayloads, arguments.text());
  std::map<std::string, std::string> installed;
  if (!answer.isUsable) return installed;
  // A code that the reply repeats gives one entry: "A", "A", "B" become a map with two keys.
  for (const std::string& code : answer.reply.values(kInstalledPayloads.value)) {
    installed[code] = "1";
  }
  return installed;
}

bool ProductsAppIL::isPatchAppliedOnProduct(const std::string& driverCode) {
  return Answer(*this, kPatchApplied, JobDocument().add("driverVeltoCode", driverCode).text())
      .isTrue();
}

std::string ProductsAppIL::getProductInstalledDirectoryForProduct(const std::string& productCode) {
  return Answer(*this, kInstalledDirectory, JobDocument().add("veltoCode", productCode).text())
      .value();
}

bool ProductsAppIL::checkErrorInInstallLoc(const std::string& path, std::string& reply) {
  const Answer answer(*this, kInstallLocation, JobDocument().add("path", path).text());
  // `reply` changes only when there is an answer. True says nothing about the folder itself: the
  // caller has to read the error code in the text.
  if (answer.isUsable) reply = answer.text;
  return answer.isUsable;
}

std::string ProductsAppIL::getMediaSignatureOfInstalledProduct(const std::string& productCode) {
  Answer answer(*this, kMediaSignature, JobDocument().add("veltoCode", productCode).text());
  // Since this question requires no node, only an error reply gets here. A reply that merely lacks
  // the signature returns an empty text without a log entry.
  if (!answer.isUsable) {
    PANEL_LOG(Warning, "ProductsAppIL_BL", "GetMediaSignatureOfInstalledProduct returned %s",
              answer.text.c_str());
  }
  return answer.value();
}

}  // namespace velto::ProductsPanel
