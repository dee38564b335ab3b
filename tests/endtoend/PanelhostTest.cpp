/*
 * Runs the command line program as a process of its own and checks what it prints, its exit status
 * and what it leaves in a folder. Each test has its own temporary folder or machine, mostly given
 * as --root, which carries the state from one command to the next. Simple calls go through run(),
 * and those that need redirection, pipes or two processes at once go through a shell. An exit
 * status of 0 means that the wish is fulfilled, 1 that it failed, and 2 that the command line
 * wasn't understood.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <string>
#include <utility>
#include <vector>

#include "host/Documents.h"
#include "platform/Clock.h"
#include "platform/Launch.h"
#include "tests/catalog/Catalogue.h"
#include "tests/support/Machine.h"
#include "tests/support/SmallDisk.h"
#include "yelmutils/StringUtils.h"

namespace {

namespace fs = std::filesystem;

// Runs panelhost. `output` gets what it prints.
platform::RunResult run(const std::vector<std::string>& arguments, std::string& output) {
  // The output is replaced with each call, not added to. Error messages aren't in it, since they
  // go to the standard error stream; tests that want them use the shell with 2>&1.
  return platform::run(host::builtFile("panelhost"), arguments, {.output = &output});
}
// Runs a line in a shell, where $0 is panelhost and $1 the folder. `output` gets what is printed.
platform::RunResult runInShell(const std::string& line, const std::string& folder,
                               std::string& output) {
  // The shell takes the arguments after the line as $0 and $1. The paths thus never become part of
  // the line, and need no escaping there.
  return platform::run("/bin/sh", {"-c", line, host::builtFile("panelhost"), folder},
                       {.output = &output});
}

TEST(Panelhost, PrintsTheProducts) {
  const test::Machine machine;
  std::string output;
  EXPECT_EQ(run({"list"}, output).exitStatus, 0);
  // The comparison is exact, spaces included: each column is as wide as its widest entry, plus two
  // spaces.
  EXPECT_EQ(output,
            "SECTION  CODE  VERSION  NAME   STATE\n"
            "new      AAAA  1.0      Alpha  available\n"
            "new      BBBB  1.0      Beta   available\n"
            "new      CCCC  1.0      Gamma  available\n"
            "new      DDDD  1.0      Delta  available\n");
}

// A script may gather the output of several programs in one file.
TEST(Panelhost, WritesWhereItsOutputStands) {
  const test::TemporaryFolder folder;
  std::string ignored;
  // The three commands share one open file and its position. Output written from the start of the
  // file would destroy "before", and a position left behind would let "after" overwrite the list.
  // Without a command, the program prints the list.
  runInShell("{ echo before; \"$0\" --root \"$1\"; echo after; } > \"$1/output\"", folder.path,
             ignored);
  const std::string output = test::contentOf(folder / "output");
  EXPECT_THAT(output, testing::StartsWith("before\nSECTION"));
  EXPECT_THAT(output, testing::EndsWith("available\nafter\n"));
}

TEST(Panelhost, TellsWrongUsageFromFailure) {
  const test::Machine machine;
  const std::string text = machine.write("text", "no XML");
  const std::string catalogue = machine.write("catalogue", "<channels/>");
  // The status is 2 if the arguments themselves are wrong, such as a version for "update", which
  // takes none. It is 1 if they are well formed but can't be carried out, such as a file in place
  // of the root folder, or a catalogue in place of the updates.
  const struct {
    std::vector<std::string> arguments;
    int exitStatus;
  } kCases[] = {
      {{"nonsense"}, 2},
      {{"--nonsense"}, 2},
      {{"install"}, 2},
      {{"update", "AAAA", "1.0"}, 2},
      {{"--root", ""}, 2},
      {{"--root", text}, 1},
      {{"--root", machine / "\xFF"}, 1},
      {{"--root", machine / "\x01"}, 1},
      {{"--catalogue", machine / "missing"}, 1},
      {{"list", "--updates", text}, 1},
      {{"list", "--updates", catalogue}, 1},
      {{"update", "no such product"}, 1},
  };
  for (const auto& [arguments, exitStatus] : kCases) {
    std::string output;
    EXPECT_EQ(run(arguments, output).exitStatus, exitStatus) << arguments.front();
    // Whoever reads the standard output must not take an error message for a list.
    EXPECT_EQ(output, "") << arguments.front();
  }
}

// Each command is a client of its own, which finds what the one before has done.
class PanelhostWith : public testing::TestWithParam<std::string> {
 protected:
  // Runs the command, and returns the last line of the output, which comes after the progress.
  std::string lastLineOf(const std::string& command) {
    std::string output;
    // A function that returns a value can't use ASSERT_EQ, so a failure is noted here and the test
    // goes on.
    EXPECT_EQ(run({"--root", folder.path, "--yes", command, GetParam()}, output).exitStatus, 0);
    // For "a\nb\n", this leaves "a\nb", and the part after the last line break is "b". If there is
    // only one line, rfind() returns npos, and adding 1 gives 0, so the whole line is returned.
    output.resize(output.find_last_not_of('\n') + 1);
    return output.substr(output.rfind('\n') + 1);
  }
  std::string executable() const {
    // The folder "Applications" has to exist, or the iterator throws. The first file found counts,
    // so this is meant for one installed product.
    for (const auto& entry : fs::recursive_directory_iterator(folder / "Applications")) {
      if (entry.path().parent_path().filename() == "MacOS") return entry.path();
    }
    return "";
  }

  const test::TemporaryFolder folder;
};

TEST_P(PanelhostWith, ProductInstallsStartsAndRemovesIt) {
  ASSERT_THAT(lastLineOf("install"), testing::EndsWith(" 1.0 is installed."));

  // Writing to the existing file keeps its permissions, so the script can be executed. The stream
  // is a temporary and is closed at the end of the statement, before the launch.
  std::ofstream(executable()) << "#!/bin/sh\n: > \"" << folder.path << "/started\"\n";
  EXPECT_THAT(lastLineOf("launch"), testing::EndsWith(" 1.0 is started."));
  // The launch doesn't wait for the application to do its work. The test gives it 6000 times 10
  // ms, which is a minute, and ends the wait as soon as the file is there.
  for (int polls = 0; polls < 6000 && !fs::exists(folder / "started"); ++polls) {
    platform::sleepMs(10);
  }
  EXPECT_TRUE(fs::exists(folder / "started"));

  EXPECT_THAT(lastLineOf("uninstall"), testing::EndsWith(" 1.0 is uninstalled."));
  // The folder itself has to remain, as is_empty() throws if there is none.
  EXPECT_TRUE(fs::is_empty(folder / "Applications"));
}

TEST_P(PanelhostWith, ProductThatIsGoneInstallsItAgain) {
  lastLineOf("install");
  // AAAA is the product with an update, so only there can a record of the update be left over from
  // the lost application.
  if (GetParam() == "AAAA") lastLineOf("update");
  fs::remove_all(fs::path(folder / "Applications"));
  // lastLineOf() also expects the status 0 here: removing what isn't there counts as success.
  EXPECT_THAT(lastLineOf("uninstall"), testing::EndsWith(" 1.0 isn't installed."));
  EXPECT_THAT(lastLineOf("install"), testing::EndsWith(" 1.0 is installed."));
  EXPECT_NE(executable(), "");
  // The new application is without the update.
  if (GetParam() == "AAAA") {
    EXPECT_EQ(lastLineOf("update"), "Alpha 1.0 is updated.");
  }
  EXPECT_THAT(lastLineOf("uninstall"), testing::EndsWith(" 1.0 is uninstalled."));
}

// The list says that the product is installed as long as its folder is there, unless its
// application is in the Trash.
TEST(Panelhost, RemovesWhatHasLostItsApplication) {
  const test::TemporaryFolder folder;
  std::string output;
  run({"--root", folder.path, "--yes", "install", "BBBB"}, output);
  // remove_all() returns how many files it removed. Zero would mean that the path is wrong and
  // that the test checks nothing.
  ASSERT_GT(fs::remove_all(folder / "Applications/BBBB 1.0/BBBB.app"), 0U);
  // An empty result stands for a command that has to fail. The first pair names its type, so that
  // the others can do with braces. The order matters: the launch fails without the application,
  // and works after the removal and a new install.
  for (const auto& [command, result] : {std::pair{"launch", ""},
                                        {"uninstall", "Beta 1.0 is uninstalled.\n"},
                                        {"install", "Beta 1.0 is installed.\n"},
                                        {"launch", "Beta 1.0 is started.\n"}}) {
    const bool isDone =
        run({"--root", folder.path, "--yes", command, "BBBB"}, output).exitStatus == 0;
    EXPECT_EQ(isDone, *result != '\0') << command << ": " << output;
    EXPECT_THAT(output, testing::EndsWith(result));
  }
}

// The user learns that the disk is full, whatever couldn't be written.
TEST_P(PanelhostWith, FullDiskSaysSo) {
  const test::SmallDisk disk;
  if (!disk.isMounted) GTEST_SKIP() << "only root gets a disk of its own";
  std::string output;
  // This overwrites the output, so the messages of a failed command are checked before it is
  // called.
  const auto isInstalled = [&] {
    run({"--root", disk.path}, output);
    return output.find("yours    " + GetParam()) != std::string::npos;
  };
  for (const std::string command : {"install", "uninstall"}) {
    bool isDone = false;
    // The room grows from 0 to 4096, 12288, 28672 bytes and so on until the command succeeds. The
    // disk thus runs full at a different point each time, and each of these failures has to be
    // reported alike.
    for (std::size_t room = 0; !isDone; room = room * 2 + 4096) {
      disk.fill(room);
      const std::string line = "\"$0\" --root \"$1\" --yes " + command + " " + GetParam() + " 2>&1";
      isDone = runInShell(line, disk.path, output).exitStatus == 0;
      // The reason comes first, and the last line names the disk by the name of its folder.
      if (!isDone) {
        EXPECT_THAT(output, testing::HasSubstr(": Insufficient disk space")) << room;
        EXPECT_THAT(output,
                    testing::EndsWith("\nThe disk " + fs::path(disk.path).filename().string() +
                                      " is full.\n"));
      }
      disk.clear();
      // A failed command must change nothing. After "install" the product is there only if it is
      // done; after "uninstall" it is there only if it isn't, since false == false gives true. The
      // removal starts from the install that succeeded in the round before.
      ASSERT_EQ(isInstalled(), (command == "install") == isDone) << room << output;
    }
  }
}

// The codes also serve as the names of the tests, for which GoogleTest accepts only letters,
// digits and underscores.
INSTANTIATE_TEST_SUITE_P(, PanelhostWith, testing::Values("AAAA", "BBBB", "CCCC", "DDDD"),
                         [](const auto& test) { return test.param; });

TEST(Panelhost, UpdatesWhatIsInstalled) {
  // With one product installed, both commands have to do the same. Each gets a new folder, as the
  // first would leave nothing to update for the second.
  const std::vector<std::string> commands[] = {{"update", "AAAA"}, {"update-all"}};
  for (const std::vector<std::string>& command : commands) {
    const test::TemporaryFolder folder;
    std::string output;
    ASSERT_EQ(run({"--root", folder.path, "install", "AAAA"}, output).exitStatus, 0);
    std::vector<std::string> arguments = {"--root", folder.path};
    arguments.insert(arguments.end(), command.begin(), command.end());
    EXPECT_EQ(run(arguments, output).exitStatus, 0);
    EXPECT_THAT(output, testing::EndsWith("\nAlpha 1.0 is updated.\n"));
    // A second update finds nothing to do, which shows that the first one was recorded.
    run({"--root", folder.path, "update-all"}, output);
    EXPECT_EQ(output, "Everything is up to date.\n");
  }
}

TEST(Panelhost, UpdatesAllToNewVersions) {
  std::string products;
  for (const std::string number : {"1.0", "2.0"}) {
    // Each version has a base version of its own, so 2.0 is a new version beside 1.0 and not a
    // patch for it.
    const std::string build = "packageType='zvPackage' baseVersion='" + number + "'";
    products += test::product("FILM", number, {{"updateVersion", "1.0"}},
                              test::platform("OSX10-64", test::languageSet(build)));
  }
  const test::TemporaryFolder folder;
  const std::string catalogue =
      folder.write("Catalogue.xml", "<channels>" + test::channel("qzm", products) + "</channels>");
  std::string output;
  run({"--root", folder.path, "--catalogue", catalogue, "install", "FILM", "1.0"}, output);
  run({"--root", folder.path, "--catalogue", catalogue, "update-all"}, output);
  // The product's name is "FILM 2.0" here, and the version follows it, hence the number twice.
  EXPECT_THAT(output, testing::EndsWith("\nFILM 2.0 2.0 is updated.\n"));
}

// What is installed stays installed, whatever the catalogue says.
TEST(Panelhost, ReadsTheCatalogueAnewEachTime) {
  const test::TemporaryFolder folder;
  std::string output;
  for (const char* product : {"AAAA", "BBBB"}) {
    ASSERT_EQ(run({"--root", folder.path, "install", product}, output).exitStatus, 0);
  }
  const std::string sample = host::sampleText("Catalogue.xml");
  // Each change is made to the untouched sample, so they don't add up. Another id in the catalogue
  // lets the installed product appear under the new code, another product code makes AAAA new
  // again, and a higher version gives BBBB an update. The last entry changes nothing, so BBBB is
  // up to date again.
  const struct {
    const char* text;
    const char* replacement;
    const char* row;
  } kChanges[] = {
      {"id=\"AAAA\"", "id=\"EEEE\"", "yours    EEEE  1.0      Alpha  installed\n"},
      {"{A0000000", "{E0000000", "new      AAAA  1.0      Alpha  available\n"},
      {"1.0.0.2", "1.0.0.3", "yours    BBBB  1.0      Beta   update available\n"},
      {"sample", "sample", "yours    BBBB  1.0      Beta   installed\n"},
  };
  for (const auto& [text, replacement, row] : kChanges) {
    const std::string catalogue = folder / "Catalogue.xml";
    // The stream empties the file first and is closed at the end of the statement, so the program
    // reads the whole new text.
    std::ofstream(catalogue) << StringUtils::StringFindAndReplace(sample, text, replacement);
    EXPECT_EQ(run({"--root", folder.path, "--catalogue", catalogue}, output).exitStatus, 0);
    EXPECT_THAT(output, testing::HasSubstr(row));
  }
}

// All that the list shows can be installed, started and removed. Without a version, the newest is
// meant.
TEST(Panelhost, ServesEachVersion) {
  // The versions go from old to new, as the checks below take the first for the older one. With
  // 9.0 and 10.0, they have to be compared as numbers: as text, "10.0" would come first.
  const struct {
    std::string code;
    std::string packageType;
    std::vector<std::string> versions;
  } kProducts[] = {{"DRAW", "ZORB", {"1.0", "2.0"}}, {"FILM", "zvPackage", {"9.0", "10.0"}}};
  std::string products;
  for (const auto& [code, packageType, versions] : kProducts) {
    for (const std::string& version : versions) {
      const std::string build = "packageType='" + packageType + "' productCode='{" + code +
                                version + "}' packageCode='" + code + version + "'";
      products += test::product(
          code, version, {},
          test::platform("OSX10-64", test::languageSet(build, "en_US",
                                                       "<urls><manifestURL>/" + code + version +
                                                           "/manifest.xml</manifestURL></urls>")));
    }
  }
  const test::TemporaryFolder folder;
  const std::string catalogue =
      folder.write("Catalogue.xml", "<channels>" + test::channel("qzm", products) + "</channels>");
  const std::vector<std::string> options = {"--yes", "--root", folder.path, "--catalogue",
                                            catalogue};
  // The options go in front of the command. An empty command asks for the list, and back() is
  // still valid then, because the options are there.
  const auto runWith = [&](std::vector<std::string> command) {
    command.insert(command.begin(), options.begin(), options.end());
    std::string output;
    EXPECT_EQ(run(command, output).exitStatus, 0) << command.back();
    return output;
  };
  const std::string list = runWith({});
  for (const auto& [code, packageType, versions] : kProducts) {
    for (const std::string& version : versions) {
      EXPECT_THAT(list, testing::ContainsRegex(code + " +" + version + ".* available\n"));
      EXPECT_THAT(runWith({"install", code, version}),
                  testing::EndsWith(" " + version + " is installed.\n"));
    }
  }
  // This also rules out "update available" for what was just installed.
  EXPECT_THAT(runWith({}), testing::Not(testing::HasSubstr("available")));
  for (const auto& [code, packageType, versions] : kProducts) {
    const std::string older = " " + versions[0], newer = " " + versions[1];
    EXPECT_THAT(runWith({"launch", code}), testing::EndsWith(newer + " is started.\n"));
    EXPECT_THAT(runWith({"launch", code, versions[0]}),
                testing::EndsWith(older + " is started.\n"));
    EXPECT_THAT(runWith({"uninstall", code}), testing::EndsWith(newer + " is uninstalled.\n"));
    // The newest version is now the older one, since the other has been uninstalled.
    EXPECT_THAT(runWith({"launch", code}), testing::EndsWith(older + " is started.\n"));
  }
}

// Each client would overwrite what the other one has saved.
TEST(Panelhost, LetsCommandsTakeTurns) {
  const test::TemporaryFolder folder;
  std::string output;
  // The first command runs in the background while the second runs. Without "wait", the shell
  // could end before the first has saved its product, and the list would be read too early.
  const std::string both =
      "\"$0\" --root \"$1\" install AAAA & \"$0\" --root \"$1\" install BBBB; wait";
  runInShell(both, folder.path, output);
  EXPECT_EQ(run({"--root", folder.path}, output).exitStatus, 0);
  // Both rows have to be there. If one client had started from the state before the other's
  // change, one product would be missing.
  EXPECT_THAT(output, testing::HasSubstr("AAAA  1.0      Alpha  update available\n"));
  EXPECT_THAT(output, testing::HasSubstr("BBBB  1.0      Beta   installed\n"));
}

TEST(Panelhost, SaysWhatIsWrongOrAlreadySo) {
  const test::TemporaryFolder folder;
  std::string output;
  ASSERT_EQ(run({"--root", folder.path, "install", "AAAA"}, output).exitStatus, 0);
  // Uninstalling what isn't installed gives 0, as does installing what is there already, while
  // "update" and "launch" need the product and give 1. Writing to /dev/full fails as on a full
  // disk; only the standard output goes there, so the message still arrives.
  const struct {
    const char* command;
    int exitStatus;
    const char* output;
  } kCases[] = {
      {"install AAAA", 0, "Alpha 1.0 is already installed.\n"},
      {"install AAAA 9.9", 1, "There is no Alpha 9.9, only 1.0.\n"},
      {"install XXXX", 1, "There is no product XXXX. The list shows what there is.\n"},
      {"update BBBB", 1, "Beta 1.0 isn't installed.\n"},
      {"uninstall BBBB", 0, "Beta 1.0 isn't installed.\n"},
      {"launch BBBB", 1, "Beta 1.0 isn't installed.\n"},
      {"list > /dev/full", 1, "The output could not be written.\n"},
      {"nonsense", 2, "There is no command nonsense. ./run --help tells more.\n"},
      {"--nonsense", 2, "There is no option --nonsense. ./run --help tells more.\n"},
      {"--yes=no list", 2, "--yes takes no value. ./run --help tells more.\n"},
      {"install", 2, "The command is install CODE [VERSION]. ./run --help tells more.\n"},
  };
  for (const auto& [command, exitStatus, text] : kCases) {
    // The command is put into the line without quotes, so that the shell splits it into arguments
    // and carries out its redirection.
    const std::string line = "exec 2>&1; \"$0\" --root \"$1\" " + std::string(command);
    EXPECT_EQ(runInShell(line, folder.path, output).exitStatus, exitStatus) << command;
    EXPECT_EQ(output, text);
  }
}

TEST(Panelhost, TellsAnErrorInThePanelsWords) {
  const test::TemporaryFolder folder;
  // A file with the name of the folder keeps the program from creating it.
  folder.write("Applications", "in the way");
  std::string output;
  EXPECT_EQ(runInShell("\"$0\" --root \"$1\" install BBBB 2>&1", folder.path, output).exitStatus,
            1);
  EXPECT_THAT(output, testing::EndsWith("\nBeta 1.0 could not be installed. Installation Failed: "
                                        "The install location cannot be written.\n"));
}

TEST(Panelhost, TellsWhatHelpsADamagedDatabase) {
  const test::TemporaryFolder folder;
  const std::string database = folder / "Library/Application Support/Velto/caps/zvpim.db";
  std::string output;
  ASSERT_EQ(run({"--root", folder.path, "install", "BBBB"}, output).exitStatus, 0);
  // The database is cut off after 3000 bytes, so it exists but can't be read as a whole.
  fs::resize_file(database, 3000);
  EXPECT_EQ(runInShell("\"$0\" --root \"$1\" install BBBB 2>&1", folder.path, output).exitStatus,
            1);
  EXPECT_THAT(output, testing::HasSubstr("The list of installed applications cannot be changed."));
  EXPECT_THAT(output, testing::EndsWith("restore it from a backup, or remove it and install your "
                                        "applications again.\n"));
  // Follows the advice in the message: without the damaged file, the same command succeeds.
  fs::remove(database);
  EXPECT_EQ(run({"--root", folder.path, "install", "BBBB"}, output).exitStatus, 0);
}

TEST(Panelhost, LeavesTheAnswerToTheUser) {
  const test::TemporaryFolder folder;
  std::string output;
  // One install serves all cases, as only the last of them removes the product. That one has to
  // stay last.
  ASSERT_EQ(run({"--root", folder.path, "install", "AAAA"}, output).exitStatus, 0);
  // Without --yes, the program asks. If the input ends before there is an answer, it gives 1 and
  // the product stays. "tertiary" is accepted as the cancelling answer, so no second prompt
  // follows, whereas "what?" brings the list of answers. In the last case "remove" counts despite
  // its small letter and the missing line break at the end.
  const struct {
    const char* answers;
    int exitStatus;
    const char* lastWords;
  } kCases[] = {
      {"", 1, "\n> "},
      {"tertiary", 1, "\n> "},
      {"what?", 1, "\n> Please type one of these: \"Keep\", \"Remove\", \"Cancel\".\n> "},
      {"what?\\nremove", 0, "Alpha 1.0 is uninstalled.\n"},
  };
  for (const auto& [answers, exitStatus, lastWords] : kCases) {
    // printf turns the \n in the text into a line break. It would also interpret a percent sign,
    // so the answers must not contain one.
    const std::string line =
        "printf '" + std::string(answers) + "' | \"$0\" --root \"$1\" uninstall AAAA";
    // The status of a pipe is that of its last command, which is panelhost here.
    EXPECT_EQ(runInShell(line, folder.path, output).exitStatus, exitStatus) << answers;
    EXPECT_THAT(output, testing::EndsWith(lastWords));
  }
}

}  // namespace
