#include <sys/mman.h>
#include <sys/stat.h>

#include <cstdint>
#include <cstring>
#include <string_view>

#include "platform/FileContent.h"
#include "platform/Launch.h"
#include "platform/PropertyList.h"
#include "yelmutils/FileUtils.h"
#include "yelmutils/Log.h"

namespace YELMUtils {
namespace {

using platform::PropertyListValue;

constexpr char kComponent[] = "FileUtils";

bool runImageTool(const std::vector<std::string>& arguments, std::string* output = nullptr) {
  platform::RunOptions options;
  options.output = output;
  return platform::run(platform::systemTool("hdiutil"), arguments, options).succeeded();
}

std::string standardised(std::string path) {
  FileUtils::ConvertPathToOSPath(path);
  return path;
}

// Returns where the image is mounted, by the tool's list. Empty when the list doesn't have it.
std::string mountPointOf(const std::string& imagePath, const PropertyListValue& list) {
  const std::string wanted = standardised(imagePath);
  const PropertyListValue* images = list.find("images");
  if (images == nullptr) return {};
  for (const PropertyListValue& image : images->items) {
    const std::string* path = image.findText("image-path");
    if (path == nullptr || standardised(*path) != wanted) continue;
    const PropertyListValue* entities = image.find("system-entities");
    if (entities == nullptr) return {};
    for (const PropertyListValue& entity : entities->items) {
      if (const std::string* mountPoint = entity.findText("mount-point")) return *mountPoint;
    }
    return {};
  }
  return {};
}

// The parts of a 32-bit Mach-O file that lead to its information list: a header, then commands. A
// segment command is followed by its sections.
struct Header {
  std::uint32_t magic, processor[2], fileType, commandCount, commandsSize, flags;
};
struct Command {
  std::uint32_t type, size;
};
struct Segment {
  Command command;
  char name[16];
  std::uint32_t address, size, offset, fileSize, protection[2], sectionCount, flags;
};
struct Section {
  char name[16], segment[16];
  std::uint32_t address, size, offset, alignment, relocations[2], flags, reserved[2];
};
static_assert(sizeof(Header) == 28 && sizeof(Segment) == 56 && sizeof(Section) == 68);

constexpr std::uint32_t kMagic = 0xFEEDFACE;
constexpr std::uint32_t kSegmentCommand = 1;

// Takes a piece out of the file. False when the file ends before that. Its counts and offsets may
// be wrong, so everything is read with this function or read().
bool cut(std::string_view bytes, std::size_t offset, std::size_t size, std::string_view& piece) {
  if (offset > bytes.size() || size > bytes.size() - offset) return false;
  piece = bytes.substr(offset, size);
  return true;
}

template <typename Record>
bool read(std::string_view bytes, std::size_t offset, Record& record) {
  std::string_view piece;
  if (!cut(bytes, offset, sizeof record, piece)) return false;
  std::memcpy(&record, piece.data(), sizeof record);
  return true;
}

template <std::size_t size>
bool isNamed(const char (&name)[size], const char* expected) {
  return std::strncmp(name, expected, size) == 0;
}

bool findInformationList(std::string_view file, std::string_view& list) {
  Header header;
  if (!read(file, 0, header) || header.magic != kMagic) return false;
  std::size_t offset = sizeof header;
  for (std::uint32_t i = 0; i < header.commandCount; ++i) {
    Command command;
    std::string_view bytes;
    if (!read(file, offset, command) || command.size < sizeof command ||
        !cut(file, offset, command.size, bytes)) {
      return false;
    }
    offset += command.size;

    Segment segment;
    if (command.type != kSegmentCommand || !read(bytes, 0, segment)) continue;
    if (!isNamed(segment.name, "__TEXT")) continue;
    for (std::size_t j = 0; j < segment.sectionCount; ++j) {
      Section section;
      if (!read(bytes, sizeof segment + j * sizeof section, section)) return false;
      const bool isList = isNamed(section.name, "__info_plist");
      if (isList) return cut(file, section.offset, section.size, list);
    }
  }
  return false;
}

bool findVersion(std::string_view file, StringUtils::PackageVersion& version) {
  std::string_view bytes;
  PropertyListValue list;
  if (!findInformationList(file, bytes) || !platform::parsePropertyList(bytes, list)) return false;
  const std::string* text = list.findText("CFBundleVersion");
  return text && StringUtils::GetPackageVersionFromPackageVersionString(*text, version);
}

}  // namespace

bool FileUtils::MountDmgAtPath(const std::string& imagePath, const std::string& mountPoint,
                               std::string& outMountPoint, bool, bool& mountedHere,
                               YELMLogger* logger) {
  mountedHere = runImageTool({"attach", imagePath, "-noverify", "-noautoopen", "-nobrowse",
                              "-noautofsck", "-readonly", "-quiet", "-mountpoint", mountPoint});
  if (mountedHere) {
    outMountPoint = mountPoint;
    return !outMountPoint.empty();
  }
  YELM_LOG(logger, Error, kComponent,
           "NOTE Failed to mount the package dmg. checking if already mounted...");
  outMountPoint.clear();
  std::string output;
  if (!runImageTool({"info", "-plist"}, &output)) {
    YELM_LOG(logger, Error, kComponent, "Error Failed to find the already mounted location ....");
    return false;
  }
  PropertyListValue list;
  if (platform::parsePropertyList(output, list)) outMountPoint = mountPointOf(imagePath, list);
  return !outMountPoint.empty();
}

bool FileUtils::UnmountDmgAtPath(const std::string& mountPoint, YELMLogger* logger) {
  if (runImageTool({"detach", mountPoint, "-quiet"})) return true;
  YELM_LOG(logger, Error, kComponent, "Error Failed to unmount");
  return false;
}

bool FileUtils::GetDynamicLibraryVersion(const std::string& path,
                                         StringUtils::PackageVersion& version, YELMLogger* logger) {
  const platform::Descriptor file = platform::openFile(path);
  if (file < 0) {
    YELM_LOG(logger, Error, kComponent, "Error Failed open the dylib %s while getting its version",
             path.c_str());
    return false;
  }
  struct stat attributes;
  if (::fstat(file, &attributes) != 0) {
    YELM_LOG(logger, Error, kComponent, "Error Failed to fstat file '%s' while getting its version",
             path.c_str());
    return false;
  }
  const auto size = static_cast<std::size_t>(attributes.st_size);
  void* bytes = ::mmap(nullptr, size, PROT_READ, MAP_PRIVATE, file, 0);
  if (bytes == MAP_FAILED) {
    YELM_LOG(logger, Error, kComponent, "Error Failed map the dylib %s while getting its version",
             path.c_str());
    return false;
  }
  const bool isFound = findVersion({static_cast<const char*>(bytes), size}, version);
  ::munmap(bytes, size);
  if (isFound) {
    YELM_LOG(logger, Info, kComponent, "Version for the dylib %s successfully obtained",
             path.c_str());
  } else {
    YELM_LOG(logger, Error, kComponent, "Error Failed to get the dylib %s  version", path.c_str());
  }
  return isFound;
}

}  // namespace YELMUtils
