#pragma once

#include <map>
#include <string>
#include <vector>

#include "yelmutils/StringUtils.h"

namespace YELMUtils {

// Well-known folders, paths and files. Paths are UTF-8 texts with "/" as separator. Nothing throws:
// an operation answers false, and what it says about the reason goes to the log.
//
// Flags without a name have no effect; they stand here because callers pass them.
class FileUtils {
 public:
  // Well-known folders, known to other programs by their numbers. "Local" ones belong to the
  // machine, "User" ones to the user who sits at it.
  enum PathType {
    LocalApplications = 0,
    LocalApplicationSupport = 2,
    LocalApplicationSupport2 = 3,
    Home = 9,
    UserDocuments = 10,
    UserApplicationSupport = 12,
    SharedData = 13,
    Temporary = 15,
    OwnBundle = 16,
    OwnBundleFolder = 17,
    LocalVelto = 18,
    UserVelto = 19,
    SharedVelto = 20,
    LocalYelm = 21,
    UserYelm = 22,
    SharedYelm = 23,
    ApplicationManager = 24,
    LocalZelApp = 25,
    UserZelApp = 26,
    UpdateReferences = 27,
    DesktopCommonReferences = 28,
    DesktopCommon = 29,
    Lumora = 30,
    LocalPreferences = 31,
    Logs = 32,
  };

  // --- Folders and paths (FileUtilsPaths.cpp) ---

  // False, and `out` unchanged, for a type without a folder. The folder itself is made when
  // missing, the maker's folders below it are not.
  static bool GetDirectoryPath(PathType type, std::string& out, YELMLogger* logger = nullptr);

  static bool RemoveSeparatorAtEnd(std::string& path);
  // Turns backslashes into slashes and tidies the path; "~" becomes the home folder.
  static bool ConvertPathToOSPath(std::string& path);
  // Resolves links too. When that fails, `out` receives the path as it is.
  static bool getAbsoluteFilePath(const std::string& path, std::string& out);
  static bool GetParentDirectory(std::string& path);
  // False, and no change, when either text is empty.
  static bool AppendPath(std::string& base, const std::string& part, YELMLogger* logger = nullptr);
  // Leaves `out` alone when the path has no slash.
  static bool GetFileNameFromPath(const std::string& path, std::string& out,
                                  YELMLogger* logger = nullptr);
  // The new extension includes its dot.
  static std::string RenameExtension(const std::string& path, const std::string& newExtension);
  // What follows `base` in `path`, without regard to case. It compares characters, not components.
  static std::string GetRelativePath(const std::string& base, const std::string& path);

  static bool GetVolumeNameOfPath(const std::string& path, std::string& out,
                                  YELMLogger* logger = nullptr);
  static bool isPathANetworkDrive(const std::string& path);
  static bool GetBundleExecutablePath(const std::string& bundlePath, std::string& out);

  // Expands tokens such as "[Common]"; unknown ones stay.
  static bool ResolveToken(const std::string& in, std::string& out, bool = false);

  // --- Files (FileUtilsFiles.cpp) ---

  static bool PathExists(const std::string& path, YELMLogger* logger = nullptr);
  static bool PathExists(const std::string& path, bool& isDirectory, YELMLogger* logger = nullptr);
  static bool isDirectoryEmpty(const std::string& path);
  static bool GetFileSize(const std::string& path, unsigned long long& size);
  static bool FlushFileBuffers(const std::string& path);

  // Makes the missing folders above it too.
  static bool CreateDirectoryAtPath(const std::string& path, bool matchParentOwner = false,
                                    YELMLogger* logger = nullptr);
  // True when nothing is there afterwards. Takes a file or an empty folder.
  static bool DeleteFileAtPath(const std::string& path, bool = false, YELMLogger* logger = nullptr);
  static bool DeleteDirectoryAtPath(const std::string& path, bool recursive = true, bool = false,
                                    YELMLogger* logger = nullptr, bool logSuccess = false);
  static bool DeleteDirectoryAtPath(const std::string& path, std::string& errorText, bool recursive,
                                    bool = false, YELMLogger* logger = nullptr,
                                    bool logSuccess = false);
  // Spares each file whose path occurs in `excluded`.
  static void DeleteFilesWithExtension(std::string folder, std::string extension,
                                       std::string excluded, YELMLogger* logger = nullptr);
  static bool SetMode(const std::string& path, int mode);

  // With `overwrite`, a file takes the place of an existing one only once it is copied whole.
  [[nodiscard]] static bool CopyFileFromSourceToDestination(const std::string& source,
                                                            const std::string& destination,
                                                            bool overwrite, bool = false,
                                                            bool = false,
                                                            YELMLogger* logger = nullptr);
  [[nodiscard]] static bool CopyFileToDirectory(const std::string& source,
                                                const std::string& folder, bool overwrite,
                                                bool = false, bool = false,
                                                YELMLogger* logger = nullptr);
  [[nodiscard]] static bool utilCopySrcFolderToDstFolder(const std::string& source,
                                                         const std::string& destination,
                                                         bool = false);
  [[nodiscard]] static bool RenamePathToPath(const std::string& source,
                                             const std::string& destination, bool = false,
                                             YELMLogger* logger = nullptr);
  [[nodiscard]] static bool RenamePathToPath(const std::string& source,
                                             const std::string& destination,
                                             std::multimap<std::string, std::string>& processes,
                                             bool = false, YELMLogger* logger = nullptr);

  // Append full paths. Without `recursive` only the plain files directly in the folder count.
  static bool GetFilePathsAtPath(const std::string& folder, std::vector<std::string>& out,
                                 bool recursive, YELMLogger* logger = nullptr);
  static bool GetFilePathsWithExtensionAtPath(const std::string& folder,
                                              const std::string& extension,
                                              std::vector<std::string>& out, bool recursive,
                                              YELMLogger* logger = nullptr);

  // A text in UTF-8 or UTF-16; the plain bytes; at most `maxBytes` of them.
  static bool LoadContentOfFileAtPath(const std::string& path, std::string& text,
                                      YELMLogger* logger = nullptr);
  static bool LoadContentOfFileAtPath(const std::string& path, std::vector<char>& bytes,
                                      YELMLogger* logger = nullptr);
  static bool LoadContentOfFileAtPath(const std::string& path, unsigned long maxBytes,
                                      std::vector<char>& bytes, YELMLogger* logger = nullptr);
  // Writes the file whole or not at all.
  [[nodiscard]] static bool CreateFileWithContentAtPath(const std::string& path,
                                                        const std::string& content,
                                                        YELMLogger* logger = nullptr);

  static bool HideDirectoryAtPath(const std::string& path, YELMLogger* logger = nullptr);
  static bool UnHideDirectoryAtPath(const std::string& path, YELMLogger* logger = nullptr);
  static bool OpenDirectoryAtPath(const std::string& path, YELMLogger* logger = nullptr);

  // --- Disk images and library versions (FileUtilsImages.cpp) ---

  // Also finds an image that is mounted already; then `mountedHere` is false.
  static bool MountDmgAtPath(const std::string& imagePath, const std::string& mountPoint,
                             std::string& outMountPoint, bool, bool& mountedHere,
                             YELMLogger* logger = nullptr);
  static bool UnmountDmgAtPath(const std::string& mountPoint, YELMLogger* logger = nullptr);
  // Of a 32-bit Mach-O file with an embedded information list.
  static bool GetDynamicLibraryVersion(const std::string& path,
                                       StringUtils::PackageVersion& version,
                                       YELMLogger* logger = nullptr);
};

}  // namespace YELMUtils
