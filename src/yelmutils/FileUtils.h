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
// Arguments without a name have no effect; they are there because callers pass them.
class FileUtils {
 public:
  // Well-known folders. Other programs know them by their numbers. "Local" ones belong to the
  // machine, "User" ones to the user who sits at it.
  enum PathType {
    LocalApplications = 0,
    LocalApplicationSupport = 2,   // "/Library/Application Support"
    LocalApplicationSupport2 = 3,  // the same as `LocalApplicationSupport`
    Home = 9,                      // the home of the user as whom this process runs
    UserDocuments = 10,            // "~/Documents"
    UserApplicationSupport = 12,   // "~/Library/Application Support"
    SharedData = 13,               // "/Users/Shared"
    Temporary = 15,
    OwnBundle = 16,           // the running program's bundle, or its file if it has none
    OwnBundleFolder = 17,     // the folder in which the running program's bundle lies
    LocalVelto = 18,          // "/Library/Application Support/Velto"
    UserVelto = 19,           // "~/Library/Application Support/Velto"
    SharedVelto = 20,         // "/Users/Shared/Velto"
    LocalYelm = 21,           // "/Library/Application Support/Velto/YELM"
    UserYelm = 22,            // "~/Library/Application Support/Velto/YELM"
    SharedYelm = 23,          // "/Users/Shared/Velto/YELM"
    ApplicationManager = 24,  // "/Applications/Utilities/Velto Application Manager/"
    LocalZelApp = 25,         // "/Library/Application Support/Velto/YELM/ZelApp"
    UserZelApp = 26,          // "~/Library/Application Support/Velto/YELM/ZelApp"
    // "/Library/Application Support/Velto/VeltoApplicationManager/RUVRefs"
    UpdateReferences = 27,
    DesktopCommonReferences = 28,  // "/Library/Application Support/Velto/VDCRefs"
    DesktopCommon = 29,            // "/Library/Application Support/Velto/Velto Desktop Common"
    Lumora = 30,                   // "/Applications/Utilities/Velto Lumora/"
    LocalPreferences = 31,         // "/Library/Preferences"
    Logs = 32,                     // "/Library/Logs" below `Home`; a new one is closed to others
  };

  // --- Folders and paths (FileUtilsPaths.cpp) ---

  // Finds the path of a well-known folder. Makes the system's own folders when they are missing,
  // but not the maker's below them, so `out` may be the path of a missing folder. Returns false,
  // and leaves `out` alone, when a folder of the system can't be made, or the type is unknown. Only
  // the paths of `ApplicationManager` and `Lumora` end with a slash.
  static bool GetDirectoryPath(PathType type, std::string& out, YELMLogger* logger = nullptr);

  // Removes the slashes at the end of the path, so "/" becomes an empty text. Returns false when
  // the path was empty before.
  static bool RemoveSeparatorAtEnd(std::string& path);
  // Tidies the path: backslashes become slashes, "~" becomes the home folder, and needless parts
  // such as "." are taken out, but ".." only from an absolute path. Always returns true.
  static bool ConvertPathToOSPath(std::string& path);
  // Finds the absolute path of a file or folder, with all links followed. When there is no such
  // file, returns false, and `out` becomes the path as it was given.
  static bool getAbsoluteFilePath(const std::string& path, std::string& out);
  // Replaces the path by that of the folder in which it lies. A name without a slash becomes ".".
  // Returns false when the path is empty.
  static bool GetParentDirectory(std::string& path);
  // Appends `part` to the path `base`, with one "/" between them. Returns false, and changes
  // nothing, when either is empty.
  static bool AppendPath(std::string& base, const std::string& part, YELMLogger* logger = nullptr);
  // Sets `out` to what follows the last slash of the path, which is empty when the path ends with
  // one. Leaves `out` alone when the path has no slash. Always returns true.
  static bool GetFileNameFromPath(const std::string& path, std::string& out,
                                  YELMLogger* logger = nullptr);
  // Returns the path with another extension, which includes its dot, such as ".txt". It replaces
  // the last dot in the path and all that follows, even if that dot is in the name of a folder. The
  // panel doesn't call this.
  static std::string RenameExtension(const std::string& path, const std::string& newExtension);
  // Returns the part of the path that follows `base`, such as "b/c" for "/a" and "/a/b/c". Empty
  // when the path doesn't begin with `base`. Upper and lower case count as the same. Compares
  // characters and not whole components, so "/Apps" also counts as the base of "/AppsOld". The
  // panel doesn't call this.
  static std::string GetRelativePath(const std::string& base, const std::string& path);

  // Finds the name of the volume (disk) on which the absolute path lies, or would lie if it
  // existed. Returns false when that fails.
  static bool GetVolumeNameOfPath(const std::string& path, std::string& out,
                                  YELMLogger* logger = nullptr);
  // Whether the path exists and lies on a network drive. The panel doesn't call this.
  static bool isPathANetworkDrive(const std::string& path);
  // Finds the path of the program that is started when the application bundle is opened. Returns
  // false when there is none.
  static bool GetBundleExecutablePath(const std::string& bundlePath, std::string& out);

  // Replaces tokens such as "[Common]" by the folders of this machine (TokenResolver.h). Unknown
  // tokens stay as they are. Returns false when the result is empty. The argument without a name
  // has no effect.
  static bool ResolveToken(const std::string& in, std::string& out, bool = false);

  // --- Files (FileUtilsFiles.cpp) ---

  // Whether anything exists at the path. Follows links.
  static bool PathExists(const std::string& path, YELMLogger* logger = nullptr);
  // Whether anything exists at the path. `isDirectory` becomes true for a folder, and false for
  // anything else and when nothing is there. Follows links.
  static bool PathExists(const std::string& path, bool& isDirectory, YELMLogger* logger = nullptr);
  // Whether the folder is empty. A file ".DS_Store" in it doesn't count. A folder that can't be
  // read counts as not empty.
  static bool isDirectoryEmpty(const std::string& path);
  // Tells the file's size in bytes. Returns false when that fails; the size is then 0. A folder has
  // a size, too, which says nothing about its content. The panel doesn't call this.
  static bool GetFileSize(const std::string& path, unsigned long long& size);
  // Does nothing. Always returns true. The panel doesn't call this.
  static bool FlushFileBuffers(const std::string& path);

  // Makes the folder and the missing ones above it. With `matchParentOwner`, a new folder gets the
  // access mode 0775, whatever the process's mask says, and if root makes it, the owner of the
  // folder above. Returns false when that fails, but not when the folder exists already.
  static bool CreateDirectoryAtPath(const std::string& path, bool matchParentOwner = false,
                                    YELMLogger* logger = nullptr);
  // Deletes a file or an empty folder. Returns true when nothing is there afterwards, also when
  // there was nothing before. The argument without a name has no effect.
  static bool DeleteFileAtPath(const std::string& path, bool = false, YELMLogger* logger = nullptr);
  // Deletes a folder with all its content or, without `recursive`, only an empty one. Also deletes
  // a file that is at the path. Returns false when that fails, and when nothing is there. The
  // argument without a name has no effect.
  static bool DeleteDirectoryAtPath(const std::string& path, bool recursive = true, bool = false,
                                    YELMLogger* logger = nullptr, bool logSuccess = false);
  // Deletes a folder with all its content or, without `recursive`, only an empty one. Also deletes
  // a file that is at the path. Returns false when that fails, and when nothing is there.
  // `errorText` is never written. The argument without a name has no effect. The panel doesn't call
  // this.
  static bool DeleteDirectoryAtPath(const std::string& path, std::string& errorText, bool recursive,
                                    bool = false, YELMLogger* logger = nullptr,
                                    bool logSuccess = false);
  // Deletes all files with this extension, such as "txt", in the folder and below it, and also
  // empty folders whose names end so. A file stays when its path occurs anywhere in the text
  // `excluded`. The panel doesn't call this.
  static void DeleteFilesWithExtension(std::string folder, std::string extension,
                                       std::string excluded, YELMLogger* logger = nullptr);
  // Sets the access rights of a file or folder, such as 0644. Returns false when that fails, and
  // always for a link and for a file with several names. The panel doesn't call this.
  static bool SetMode(const std::string& path, int mode);

  // Copies a file or a folder to the path `destination`, and makes missing folders above it.
  // Nothing may be there yet, but with `overwrite` a file replaces another file or an empty folder.
  // Returns false when that fails. The arguments without a name have no effect. The panel doesn't
  // call this.
  [[nodiscard]] static bool CopyFileFromSourceToDestination(const std::string& source,
                                                            const std::string& destination,
                                                            bool overwrite, bool = false,
                                                            bool = false,
                                                            YELMLogger* logger = nullptr);
  // Copies a file or a folder into another folder, which is made when it is missing. Nothing may
  // have its name there yet, but with `overwrite` a file replaces another file or an empty folder.
  // Returns false when that fails, and when the source's path has no slash. The arguments without a
  // name have no effect. The panel doesn't call this.
  [[nodiscard]] static bool CopyFileToDirectory(const std::string& source,
                                                const std::string& folder, bool overwrite,
                                                bool = false, bool = false,
                                                YELMLogger* logger = nullptr);
  // Copies a folder with all its content. If the destination exists, the content is added to it,
  // and replaces files that have the same names. Returns false when that fails. The argument
  // without a name has no effect. The panel doesn't call this.
  [[nodiscard]] static bool utilCopySrcFolderToDstFolder(const std::string& source,
                                                         const std::string& destination,
                                                         bool = false);
  // Renames a file or a folder, or moves it within the same disk. Replaces a file that is at the
  // destination. Returns false when that fails. The argument without a name has no effect. The
  // panel doesn't call this.
  [[nodiscard]] static bool RenamePathToPath(const std::string& source,
                                             const std::string& destination, bool = false,
                                             YELMLogger* logger = nullptr);
  // Renames a file or a folder, or moves it within the same disk. Replaces a file that is at the
  // destination. Returns false when that fails. `processes` is never written. The argument without
  // a name has no effect. The panel doesn't call this.
  [[nodiscard]] static bool RenamePathToPath(const std::string& source,
                                             const std::string& destination,
                                             std::multimap<std::string, std::string>& processes,
                                             bool = false, YELMLogger* logger = nullptr);

  // Appends the full paths of the files in the folder. With `recursive`, appends the paths of
  // everything below the folder: files and folders. Always returns true.
  static bool GetFilePathsAtPath(const std::string& folder, std::vector<std::string>& out,
                                 bool recursive, YELMLogger* logger = nullptr);
  // Appends the full paths of the files in the folder that have this extension, such as "txt". With
  // `recursive`, appends the paths of everything below the folder that has it: files and folders.
  // Always returns true. The panel doesn't call this.
  static bool GetFilePathsWithExtensionAtPath(const std::string& folder,
                                              const std::string& extension,
                                              std::vector<std::string>& out, bool recursive,
                                              YELMLogger* logger = nullptr);

  // Reads a text file in UTF-8 or UTF-16. `text` becomes UTF-8, and keeps the byte-order mark of a
  // file in UTF-8. Returns false when the file can't be read. A text in another encoding fails,
  // too, or is taken for UTF-16 and becomes nonsense.
  static bool LoadContentOfFileAtPath(const std::string& path, std::string& text,
                                      YELMLogger* logger = nullptr);
  // Reads the bytes of a file. Returns false when that fails. The panel doesn't call this.
  static bool LoadContentOfFileAtPath(const std::string& path, std::vector<char>& bytes,
                                      YELMLogger* logger = nullptr);
  // Reads the first bytes of a file, at most `maxBytes`. Returns false when that fails. The panel
  // doesn't call this.
  static bool LoadContentOfFileAtPath(const std::string& path, unsigned long maxBytes,
                                      std::vector<char>& bytes, YELMLogger* logger = nullptr);
  // Writes a file whole or not at all: readers see the old content or the new one. The file gets
  // the usual access rights, whatever an old one had. Returns false when that fails.
  [[nodiscard]] static bool CreateFileWithContentAtPath(const std::string& path,
                                                        const std::string& content,
                                                        YELMLogger* logger = nullptr);

  // Changes nothing, as no file browser here knows hidden folders. Returns whether the folder
  // exists. The panel doesn't call this.
  static bool HideDirectoryAtPath(const std::string& path, YELMLogger* logger = nullptr);
  // Changes nothing, as no file browser here knows hidden folders. Returns whether the folder
  // exists. The panel doesn't call this.
  static bool UnHideDirectoryAtPath(const std::string& path, YELMLogger* logger = nullptr);
  // Shows the folder in the user's file browser. Returns whether it exists. The panel doesn't call
  // this.
  static bool OpenDirectoryAtPath(const std::string& path, YELMLogger* logger = nullptr);

  // --- Disk images and library versions (FileUtilsImages.cpp) ---

  // Mounts a disk image read-only at `mountPoint`. If it is mounted somewhere already, it stays
  // there, and `mountedHere` becomes false. `outMountPoint` receives the place where the image is
  // mounted now. Returns false when the image couldn't be mounted; `outMountPoint` is then empty.
  // The argument without a name has no effect. The panel doesn't call this.
  static bool MountDmgAtPath(const std::string& imagePath, const std::string& mountPoint,
                             std::string& outMountPoint, bool, bool& mountedHere,
                             YELMLogger* logger = nullptr);
  // Unmounts the disk image that is mounted there. Returns false when that fails. The panel doesn't
  // call this.
  static bool UnmountDmgAtPath(const std::string& mountPoint, YELMLogger* logger = nullptr);
  // Reads the version of a macOS library, a 32-bit Mach-O file with an embedded "Info.plist".
  // Returns false when that fails. The panel doesn't call this.
  static bool GetDynamicLibraryVersion(const std::string& path,
                                       StringUtils::PackageVersion& version,
                                       YELMLogger* logger = nullptr);
};

}  // namespace YELMUtils
