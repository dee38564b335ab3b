/*
 * Supplies catalogues for tests: one complete document as a constant, and functions that build
 * small ones from strings. The functions nest as the elements do: language sets go into a
 * platform, platforms and custom data into a product, and products into a channel. They return
 * plain text and share no state. readCatalogue alone touches the panel: it fills in the system if
 * need be, wraps and parses the text and hands the document to the panel's own reader. Apart from
 * the values in customData, text goes in unescaped, so callers must pass valid markup.
 */
#pragma once

#include <gtest/gtest.h>

#include <string>

#include "catalog/FFCRelatedCommand.h"
#include "tests/support/PanelState.h"
#include "yelmutils/XMLParser.h"
#include "yelmutils/XmlBuilder.h"

namespace test {

// Every element and attribute that the panel reads, and one product for each kind of package. DRAW
// has all that a product can have; CORE is a component that others share. Each serves "en_US".
//
// The text of "product-categories" is
//   <categories><category name="Photos" filterOrder="1">
//   <localizedName locale="fr_FR">Photos &amp; images</localizedName>
//   <localizedName locale="de_DE">Fotos</localizedName></category>
//   <category name="Web" filterOrder="2"/></categories>
constexpr char kFullCatalogue[] =
    R"(<?xml version="1.0" encoding="UTF-8"?>
<channels>
<channel name="qzm">
  <cdn><secure>https://cdn.test</secure><nonSecure>http://cdn.test</nonSecure></cdn>
  <latestVersionGroup>2015</latestVersionGroup>
  <custom-data>
    <custom-entry key="FullAppUpdateDialogData"><value><![CDATA[<FullAppUpdateDialogData>
      <dialog-title>Update?</dialog-title>
      <dialog-data locale="en_US"><dialog-message>A new {0}</dialog-message>
        <learnmore-link>https://more.test/en</learnmore-link></dialog-data>
    </FullAppUpdateDialogData>]]></value></custom-entry>
    <custom-entry key="CurrentVersionUpdateDialogData"><value><![CDATA[<dialog>
      <showDialog>false</showDialog>
      <options><option><name>removeOld</name><show>false</show></option></options>
    </dialog>]]></value></custom-entry>
    <custom-entry key="product-categories"><value>)"
    "PGNhdGVnb3JpZXM+PGNhdGVnb3J5IG5hbWU9IlBob3RvcyIgZmlsdGVyT3JkZXI9IjEiPjxsb2NhbGl6ZWROYW1lIGxv"
    "Y2FsZT0iZnJfRlIiPlBob3RvcyAmYW1wOyBpbWFnZXM8L2xvY2FsaXplZE5hbWU+PGxvY2FsaXplZE5hbWUgbG9jYWxl"
    "PSJkZV9ERSI+Rm90b3M8L2xvY2FsaXplZE5hbWU+PC9jYXRlZ29yeT48Y2F0ZWdvcnkgbmFtZT0iV2ViIiBmaWx0ZXJP"
    "cmRlcj0iMiIvPjwvY2F0ZWdvcmllcz4="
    R"(</value></custom-entry>
  </custom-data>
  <products>
    <product id="DRAW" version="15.0" sortIndex="7" upgradesOlderVersion="true"
        removeConflicts="true">
      <displayName>Draw &amp; paint</displayName>
      <type>Desktop</type>
      <productIcon>https://icons.test/draw.png</productIcon>
      <productInfoPage>https://pages.test/draw</productInfoPage>
      <family>Drawing</family>
      <dependencyType>visible</dependencyType>
      <groups>design,2015</groups>
      <categories>
        <category sort-order="20">Web</category>
        <category>Photo &amp; film</category>
      </categories>
      <referencedProducts>
        <referencedProduct sequence="POST">
          <sapCode>FILM</sapCode><version>3.0</version></referencedProduct>
        <referencedProduct sequence="PRE">
          <sapCode>CORE</sapCode><version>1.0</version></referencedProduct>
      </referencedProducts>
      <custom-data>
        <custom-entry key="tutorialsPage_en_US"><value>https://learn.test/en</value></custom-entry>
        <custom-entry key="tutorialsPage_zh_Hant_TW">
          <value>https://learn.test/tw</value></custom-entry>
        <custom-entry key="prodWhatsNewPage"><value>https://new.test/draw</value></custom-entry>
        <custom-entry key="subHeadingData"><value><![CDATA[<subHeadingData>
          <enabled>True</enabled><type>Release</type><value>2015</value>
        </subHeadingData>]]></value></custom-entry>
        <custom-entry key="familySubHeadingData"><value><![CDATA[<familySubHeadingData>
          <enabled>True</enabled><type>Family</type>
        </familySubHeadingData>]]></value></custom-entry>
        <custom-entry key="FullAppUpdateDialogData"><value><![CDATA[<FullAppUpdateDialogData>
          <doNotShow>true</doNotShow>
          <useCurrentVersionUpdateDialogData>true</useCurrentVersionUpdateDialogData>
          <dialog-title>Update Draw?</dialog-title>
          <dialog-data locale="en_US"><dialog-message>Draw is new</dialog-message>
            <learnmore-link>https://more.test/draw</learnmore-link></dialog-data>
        </FullAppUpdateDialogData>]]></value></custom-entry>
        <custom-entry key="CurrentVersionUpdateDialogData"><value><![CDATA[<dialog>
          <showDialog>false</showDialog>
          <titleoverride><enabled>true</enabled>
            <type><name>replace</name><zstring-id>ReplaceTitle</zstring-id></type>
            <values><value>Draw</value><value>15</value></values>
            <installed-version-range>12.0-14.9</installed-version-range></titleoverride>
          <options>
            <option><name>importPreferences</name><isEditable>false</isEditable></option>
            <option><name>removeOld</name><defaultValue>false</defaultValue><show>false</show>
            </option>
          </options>
        </dialog>]]></value></custom-entry>
        <custom-entry key="baseCompatibleVersion"><value><![CDATA[<platforms>
          <platform id="OSX10-64"><BaseVersions>
            <BaseVersion id="14.0"><value>14.0.2</value></BaseVersion></BaseVersions></platform>
        </platforms>]]></value></custom-entry>
        <custom-entry key="showInNewApps"><value>true</value></custom-entry>
        <custom-entry key="showInPrevVersion"><value>true</value></custom-entry>
        <custom-entry key="showNotice"><value>TRUE</value></custom-entry>
        <custom-entry key="ignoreInstalledLang"><value>false</value></custom-entry>
        <custom-entry key="updateVersion"><value>13.0,14.0-</value></custom-entry>
        <custom-entry key="uninstallVersions">
          <value>14.0,true</value><value>13.0,false</value></custom-entry>
        <custom-entry key="CheckForOSComponents"><value>true</value></custom-entry>
        <custom-entry key="branding_name"><value>Draw</value></custom-entry>
        <custom-entry key="doNotAutoRemoveOlderPerpetualVersion"><value>true</value></custom-entry>
      </custom-data>
      <platforms>
        <platform id="OSX10-64" suiteType="suite">
          <custom-data>
            <custom-entry key="proxyXml">
              <value><![CDATA[<proxy><name>Draw</name></proxy>]]></value></custom-entry>
            <custom-entry key="branding_name"><value>Draw for Mac</value></custom-entry>
          </custom-data>
          <systemCompatibility><operatingSystem>
            <range>10.9-10.12</range></operatingSystem></systemCompatibility>
          <languageSet name="en_US" packageType="ZORB" productCode="{DRAW-EN}" installSize="1000">
            <urls>
              <manifestURL>/draw/en/manifest.xml</manifestURL>
              <lbsURL>https://lbs.test/draw.dmg</lbsURL>
              <payloadParam><![CDATA[<PAYLOADPARAMS><deVersion>9.0</deVersion></PAYLOADPARAMS>]]>
              </payloadParam>
            </urls>
            <locales><locale name="en_US"/><locale name="fr_FR"/></locales>
            <additionalProductCodes>
              <productCode>{DRAW-MORE}</productCode></additionalProductCodes>
            <upgradeProductCodes><productCode>{DRAW-14}</productCode></upgradeProductCodes>
            <dependencies><dependency>
              <sapCode>CORE</sapCode><baseVersion>1.0</baseVersion></dependency></dependencies>
          </languageSet>
          <languageSet name="mul" productCode="{DRAW-MUL}">
            <locales><locale name="mul"/></locales></languageSet>
        </platform>
      </platforms>
    </product>
    <product id="FILM" version="3.0">
      <displayName>Film</displayName><type>Desktop</type><platforms><platform id="OSX10">
        <languageSet name="en_US" packageType="msiPackage" packageCode="FILM-PACKAGE">
          <locales><locale name="en_US"/></locales>
          <custom-data><custom-entry key="additionalPackageCodes">
            <value>FILM-MORE</value></custom-entry></custom-data>
        </languageSet>
      </platform></platforms>
    </product>
    <product id="FONT" version="2.0">
      <displayName>Font</displayName><type>Desktop</type><platforms><platform id="OSX10">
        <languageSet name="en_US" packageType="applePackage" packageCode="FONT-PACKAGE"
            bundleId="test.font">
          <locales><locale name="en_US"/></locales>
        </languageSet>
      </platform></platforms>
    </product>
    <product id="NOTE" version="1.0">
      <displayName>Note</displayName><type>Desktop</type><platforms><platform id="OSX10">
        <languageSet name="en_US" packageType="application" bundleId="test.note"
            bundleVersion="1.0.3" fileType="app">
          <locales><locale name="en_US"/></locales>
        </languageSet>
      </platform></platforms>
    </product>
    <product id="PLAN" version="20.1">
      <displayName>Plan</displayName><type>Desktop</type><platforms><platform id="OSX10-64">
        <languageSet name="en_US" packageType="zvPackage" packageCode="PLAN-PACKAGE"
            baseVersion="20.0" productVersion="20.1.0.7">
          <locales><locale name="en_US"/></locales>
        </languageSet>
      </platform></platforms>
    </product>
  </products>
</channel>
<channel name="sti">
  <products>
    <product id="CORE" version="1.0">
      <displayName>Core</displayName><type>Desktop</type><dependencyType>visible</dependencyType>
      <platforms><platform id="OSX10">
        <languageSet name="en_US" packageType="ZORB" productCode="{CORE}">
          <locales><locale name="en_US"/></locales>
        </languageSet>
      </platform></platforms>
    </product>
  </products>
</channel>
</channels>)";

// The parts of a small catalogue, as markup. What a test leaves out is the simplest that gets a
// row:
//
//   readCatalogue(panel, channel("qzm", product("DRAW", "14.0") +
//                                           product("DRAW", "15.0", {{"updateVersion", "14.0"}})));

inline std::string languageSet(const std::string& attributes, const std::string& locale = "en_US",
                               const std::string& elements = "") {
  // The locale serves twice, as the name of the set and as its only locale. The attributes go into
  // the start tag as they are, so the caller writes the quotes, as in productCode="{A}". They must
  // not contain name again: an attribute that comes twice makes the whole document unreadable.
  return "<languageSet name=\"" + locale + "\" " + attributes + "><locales><locale name=\"" +
         locale + "\"/></locales>" + elements + "</languageSet>";
}

// To give a product several platforms, join the results of several calls. The id and the elements
// go in unchanged, so an empty string gives a platform without language sets.
inline std::string platform(const std::string& id, const std::string& elements) {
  return "<platform id=\"" + id + "\">" + elements + "</platform>";
}

// Elements of a language set.
inline std::string dependencies(const YELMUtils::XmlFields& baseVersionsByCode) {
  // Each pair gives one dependency, first the code and then the base version: {{"CORE", "1.0"}} is
  // the dependency that DRAW has in the full catalogue.
  std::string markup;
  for (const auto& [sapCode, baseVersion] : baseVersionsByCode) {
    markup += "<dependency><sapCode>" + sapCode + "</sapCode><baseVersion>" + baseVersion +
              "</baseVersion></dependency>";
  }
  // The outer element is written even if there are no pairs, so an empty list gives an empty
  // element and not a missing one.
  return "<dependencies>" + markup + "</dependencies>";
}
// Goes into the last argument of languageSet, where it can stand beside the result of
// dependencies. Two calls give two outer elements, not one with two codes.
inline std::string additionalProductCode(const std::string& code) {
  return "<additionalProductCodes><productCode>" + code + "</productCode></additionalProductCodes>";
}

// A key may come twice. Its values may be documents: they are escaped here.
inline std::string customData(const YELMUtils::XmlFields& entries) {
  // Entries are written in the order of the list, which matters where a later entry changes what
  // an earlier one has set.
  std::string markup;
  for (const auto& [key, value] : entries) {
    // Escaping lets a document travel as the text of the value: the parser turns the entities
    // back, so the panel gets the same kind of text as from the CDATA sections of the full
    // catalogue. The key isn't escaped and must not hold quotes or ampersands.
    markup += "<custom-entry key=\"" + key + "\"><value>" + YELMUtils::escapeXml(value) +
              "</value></custom-entry>";
  }
  return "<custom-data>" + markup + "</custom-data>";
}

// Its installer code is such as "{DRAW-15.0}".
inline std::string product(const std::string& sapCode, const std::string& version,
                           const YELMUtils::XmlFields& entries = {}, std::string platforms = "",
                           const std::string& elements = "") {
  // Only an empty string asks for the default. A test that passes platforms gets just those, and
  // must give the language sets their codes itself.
  if (platforms.empty()) {
    // For product("DRAW", "15.0") the attribute is productCode="{DRAW-15.0}", in an en_US set on
    // the platform OSX10. The code holds sapCode and version, so two versions of one product have
    // different codes and a test can name either of them as installed.
    platforms = platform("OSX10", languageSet("productCode=\"{" + sapCode + "-" + version + "}\""));
  }
  // The display name has the version too, so that rows of two versions can be told apart: OLD and
  // 1.0 give "OLD 1.0". The extra elements become direct children of the product, between type and
  // custom data.
  return "<product id=\"" + sapCode + "\" version=\"" + version + "\"><displayName>" + sapCode +
         " " + version + "</displayName><type>Desktop</type>" + elements + customData(entries) +
         "<platforms>" + platforms + "</platforms></product>";
}

// Has only a name and products. A test that needs servers or dialog defaults writes the element by
// hand. Several results can be joined and given to readCatalogue together.
inline std::string channel(const std::string& name, const std::string& products) {
  return "<channel name=\"" + name + "\"><products>" + products + "</products></channel>";
}

// Makes the rows, as when the feed has come. Unless the test has set another, the machine runs a
// 64-bit system 10.11.6, for which the full catalogue has all its products.
inline void readCatalogue(PanelState& panel, const std::string& markup) {
  velto::ProductsPanel::SystemUtilities& system = panel.data.systemInfo;
  // The version string alone tells whether a test has chosen a system. One that sets only is64Bit
  // to false finds it true after this call, so a test for a 32-bit system must set the version as
  // well, and do so before.
  if (system.osVersionString.empty()) {
    system.is64Bit = true;
    system.osVersionString = "10.11.6";
  }
  // The search includes the final s, so a lone channel element doesn't count as a whole document.
  // The full catalogue must not be wrapped: it starts with an XML declaration, which is allowed
  // only at the very beginning.
  const bool isWhole = markup.find("<channels") != std::string::npos;
  YELMUtils::XMLParser catalogue;
  // A failed ASSERT returns from this helper only, which has to be void for it. The test itself
  // goes on without the rows, so its later checks may fail as well; look at the first message.
  ASSERT_TRUE(
      catalogue.initWithXMLString(isWhole ? markup : "<channels>" + markup + "</channels>"));
  // The full name is needed, since the short one finds this helper. The reader gets only the
  // document; tests find the result in the panel's session. It adds to the rows that are there, so
  // a second call doesn't start from an empty list.
  velto::ProductsPanel::readCatalogue(catalogue);
}

}  // namespace test
