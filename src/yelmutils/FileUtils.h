#pragma once

#include <map>
#include <string>
#include <vector>

#include "yelmutils/StringUtils.h"

namespace YELMUtils {

// Finds well-known folders, and handles paths and files. Paths are UTF-8 texts with "/" as
// separator. Nothing throws: a function that fails returns false, and some write the reason into
// the log.
//
// Arguments without a name have no effect; they are there because callers pass them. Some functions
// have no caller in the panel.
class FileUtils {
 public:
  // Well-known folders. Other programs know them by their numbers. "Local" ones belong to the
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

  // Finds a well-known folder. Makes the system's own folder when that is missing, but not the
  // maker's folders below it. Returns false, and leaves `out` alone, when there is no such folder.
  static bool GetDirectoryPath(PathType type, std::string& out, YELMLogger* logger = nullptr);

  static bool RemoveSeparatorAtEnd(std::string& path);
  // Tidies the path: backslashes become slashes, "~" becomes the home folder, and needless parts
  // such as "." are taken out.
  static bool ConvertPathToOSPath(std::string& path);
  // Finds the absolute path, with all links followed. When that fails, returns false, and `out`
  // becomes the path as it is.
  static bool getAbsoluteFilePath(const std::string& path, std::string& out);
  static bool GetParentDirectory(std::string& path);
  // Appends `part` to the path, with one "/" between them. Returns false, and changes nothing, when
  // either is empty.
  static bool AppendPath(std::string& base, const std::string& part, YELMLogger* logger = nullptr);
  // Finds the last component of the path. Leaves `out` alone when the path has no slash.
  static bool GetFileNameFromPath(const std::string& path, std::string& out,
                                  YELMLogger* logger = nullptr);
  // Returns the path with another extension, which has to include its dot.
  static std::string RenameExtension(const std::string& path, const std::string& newExtension);
  // Returns what follows `base` in the path, without regard to case. It compares characters and not
  // whole components, so "/Apps" also counts as the base of "/AppsOld". Empty when the path doesn't
  // begin with `base`.
  static std::string GetRelativePath(const std::string& base, const std::string& path);

  static bool GetVolumeNameOfPath(const std::string& path, std::string& out,
                                  YELMLogger* logger = nullptr);
  // Whether the path exists and lies on a network drive.
  static bool isPathANetworkDrive(const std::string& path);
  // Finds the program that starts with the application bundle. Returns false when there is none.
  static bool GetBundleExecutablePath(const std::string& bundlePath, std::string& out);

  // Replaces tokens such as "[Common]" by the folders of this machine (TokenResolver.h). Unknown
  // tokens stay as they are.
  static bool ResolveToken(const std::string& in, std::string& out, bool = false);

  // --- Files (FileUtilsFiles.cpp) ---

  static bool PathExists(const std::string& path, YELMLogger* logger = nullptr);
  static bool PathExists(const std::string& path, bool& isDirectory, YELMLogger* logger = nullptr);
  // Whether the folder holds nothing, or only ".DS_Store". False when it can't be read.
  static bool isDirectoryEmpty(const std::string& path);
  static bool GetFileSize(const std::string& path, unsigned long long& size);
  // Does nothing. Always returns true.
  static bool FlushFileBuffers(const std::string& path);

  // Makes the folder and the missing ones above it. With `matchParentOwner`, a new folder gets the
  // owner of the folder that it lies in.
  static bool CreateDirectoryAtPath(const std::string& path, bool matchParentOwner = false,
                                    YELMLogger* logger = nullptr);
  // Deletes a file or an empty folder. Returns true when nothing is there afterwards, also when
  // there was nothing before.
  static bool DeleteFileAtPath(const std::string& path, bool = false, YELMLogger* logger = nullptr);
  // Deletes a folder with all its content or, without `recursive`, only an empty one. Returns false
  // when there is no such folder.
  static bool DeleteDirectoryAtPath(const std::string& path, bool recursive = true, bool = false,
                                    YELMLogger* logger = nullptr, bool logSuccess = false);
  // Deletes a folder with all its content or, without `recursive`, only an empty one. Returns false
  // when there is no such folder. `errorText` is never written.
  static bool DeleteDirectoryAtPath(const std::string& path, std::string& errorText, bool recursive,
                                    bool = false, YELMLogger* logger = nullptr,
                                    bool logSuccess = false);
  // Deletes all files with this extension in the folder and below it, except those whose path
  // occurs in the text `excluded`.
  static void DeleteFilesWithExtension(std::string folder, std::string extension,
                                       std::string excluded, YELMLogger* logger = nullptr);
  static bool SetMode(const std::string& path, int mode);

  // Copies a file or a folder. With `overwrite`, a file replaces an existing one, but only when it
  // is copied whole. Otherwise returns false when something is at the destination.
  [[nodiscard]] static bool CopyFileFromSourceToDestination(const std::string& source,
                                                            const std::string& destination,
                                                            bool overwrite, bool = false,
                                                            bool = false,
                                                            YELMLogger* logger = nullptr);
  // Copies a file or a folder into another folder, under its own name. With `overwrite`, a file
  // replaces an existing one, but only when it is copied whole.
  [[nodiscard]] static bool CopyFileToDirectory(const std::string& source,
                                                const std::string& folder, bool overwrite,
                                                bool = false, bool = false,
                                                YELMLogger* logger = nullptr);
  // Copies a folder with all its content. If the destination exists, the content is added to it.
  [[nodiscard]] static bool utilCopySrcFolderToDstFolder(const std::string& source,
                                                         const std::string& destination,
                                                         bool = false);
  [[nodiscard]] static bool RenamePathToPath(const std::string& source,
                                             const std::string& destination, bool = false,
                                             YELMLogger* logger = nullptr);
  // Renames or moves a file or a folder. `processes` is never written.
  [[nodiscard]] static bool RenamePathToPath(const std::string& source,
                                             const std::string& destination,
                                             std::multimap<std::string, std::string>& processes,
                                             bool = false, YELMLogger* logger = nullptr);

  // Appends the full paths of the files in the folder. With `recursive`, also appends those of the
  // folders in it, and of everything below these.
  static bool GetFilePathsAtPath(const std::string& folder, std::vector<std::string>& out,
                                 bool recursive, YELMLogger* logger = nullptr);
  // Appends the full paths of the files in the folder that have this extension. With `recursive`,
  // also looks in the folders below it.
  static bool GetFilePathsWithExtensionAtPath(const std::string& folder,
                                              const std::string& extension,
                                              std::vector<std::string>& out, bool recursive,
                                              YELMLogger* logger = nullptr);

  // Reads a text file in UTF-8 or UTF-16. `text` becomes UTF-8.
  static bool LoadContentOfFileAtPath(const std::string& path, std::string& text,
                                      YELMLogger* logger = nullptr);
  // Reads the bytes of a file.
  static bool LoadContentOfFileAtPath(const std::string& path, std::vector<char>& bytes,
                                      YELMLogger* logger = nullptr);
  // Reads the first bytes of a file, at most `maxBytes`.
  static bool LoadContentOfFileAtPath(const std::string& path, unsigned long maxBytes,
                                      std::vector<char>& bytes, YELMLogger* logger = nullptr);
  // Writes a file whole or not at all: readers see the old content or the new one.
  [[nodiscard]] static bool CreateFileWithContentAtPath(const std::string& path,
                                                        const std::string& content,
                                                        YELMLogger* logger = nullptr);

  // Changes nothing, as no file browser here knows hidden folders. Returns whether the folder
  // exists.
  static bool HideDirectoryAtPath(const std::string& path, YELMLogger* logger = nullptr);
  // Changes nothing, as no file browser here knows hidden folders. Returns whether the folder
  // exists.
  static bool UnHideDirectoryAtPath(const std::string& path, YELMLogger* logger = nullptr);
  // Shows the folder in the user's file browser. Returns whether it exists.
  static bool OpenDirectoryAtPath(const std::string& path, YELMLogger* logger = nullptr);

  // --- Disk images and library versions (FileUtilsImages.cpp) ---

  // Mounts a disk image at `mountPoint`, only to be read. When that fails because the image is
  // mounted already, `mountedHere` is false, and `outMountPoint` tells where. Returns false when it
  // isn't mounted at all.
  static bool MountDmgAtPath(const std::string& imagePath, const std::string& mountPoint,
                             std::string& outMountPoint, bool, bool& mountedHere,
                             YELMLogger* logger = nullptr);
  static bool UnmountDmgAtPath(const std::string& mountPoint, YELMLogger* logger = nullptr);
  // Reads the version of a macOS library, a 32-bit Mach-O file with an embedded "Info.plist".
  static bool GetDynamicLibraryVersion(const std::string& path,
                                       StringUtils::PackageVersion& version,
                                       YELMLogger* logger = nullptr);
};

}  // namespace YELMUtils
