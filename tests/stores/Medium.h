#pragma once

#include <gmock/gmock.h>

#include <string>

#include "tests/support/Database.h"
#include "tests/support/TemporaryFolder.h"
#include "yelmutils/StringUtils.h"

namespace test {

// An install medium. Its payloads belong to the family "Suite", and the code of "Core" is "{Core}".
// The product itself is "App".
class Medium : public TemporaryFolder {
 public:
  static constexpr char kEnglish[] = "<Languages><Language>en_US</Language></Languages>";
  static constexpr char kGerman[] = "<Languages><Language>de_DE</Language></Languages>";
  static constexpr char kAnyLanguage[] = "<Languages languageIndependent='1'/>";
  static constexpr char k64Bit[] =
      "<BuildInfo><Property name='ProcessorFamily'>x64</Property></BuildInfo>";

  Medium() {
    writeManifest("");
    run("PRAGMA synchronous = OFF");
    run("CREATE TABLE Suites(ProductID, group_name, group_family, display_name)");
    run("CREATE TABLE Payloads(PayloadID, payload_family, payload_name, payload_version, "
        "payload_type)");
    run("CREATE TABLE SuitePayloads(ProductID, PayloadID)");
    run("CREATE TABLE PayloadData(PayloadID, domain, key, value)");
    run("CREATE TABLE DependencyData(PayloadID, PayloadIDb, type, product_family, product_name, "
        "version)");
    run("INSERT INTO Suites VALUES ('{App}', 'App', 'Suite', 'App')");
  }

  void writeManifest(const std::string& content) const {
    write("payloads/Setup.xml", "<Setup>" + content + "</Setup>");
  }
  void run(const std::string& sql) { EXPECT_THAT(database.run(sql), testing::IsEmpty()) << sql; }

  void add(const std::string& name, const std::string& type, const std::string& info) {
    const std::string code = "'{" + name + "}'";
    run("INSERT INTO Payloads VALUES (" + code + ", 'Suite', '" + name + "', '1.0', '" + type +
        "')");
    run("INSERT INTO SuitePayloads VALUES ('{App}', " + code + ")");
    run("INSERT INTO PayloadData VALUES (" + code + ", '0', 'PayloadInfo', '<PayloadInfo>" +
        StringUtils::StringFindAndReplace(info, "'", "''") + "</PayloadInfo>')");
  }
  // Relates a payload to another, which is named by its family and name.
  void relate(const std::string& name, const std::string& type, const std::string& other) {
    run("INSERT INTO DependencyData VALUES ('{" + name + "}', NULL, '" + type + "', 'Suite', '" +
        other + "', NULL)");
  }
  // The other is named by its code.
  void relateToCode(const std::string& name, const std::string& type, const std::string& code) {
    run("INSERT INTO DependencyData VALUES ('{" + name + "}', '" + code + "', '" + type +
        "', NULL, NULL, NULL)");
  }

 private:
  Database database{write("payloads/Media_db.db", "")};
};

}  // namespace test
