#pragma once
#include "engine/object/Error.h"

#include <string>
#include <string_view>

namespace Engine {

// A file or folder that can't be read or written: full disk, missing rights, a broken card.
class FileError : public Error {
public:
    using Error::Error;
    const char* KindName() const override { return "IOException"; }
};

// Files of the player's data. Relative paths lie in the data folder.
class Files {
public:
    static std::string FullPath(const std::string& path);
    static bool Exists(const std::string& path);
    static std::string ReadAll(const std::string& path);
    // Everything is on the device when this returns.
    static void Write(const std::string& path, std::string_view bytes);
    // Takes the place of `to`, in one step: at any moment one of the two files is there, whole.
    static void Replace(const std::string& from, const std::string& to);
    // False when there was none.
    static bool Delete(const std::string& path);
    static void CreateFolder(const std::string& path);
    // After moves: else the device may still know the old names after a loss of power.
    static void FlushFolder(const std::string& path = "");
    // Write to "<path>_new", then move into place: the old content or the new one, never half of it.
    static void WriteSafely(const std::string& path, std::string_view bytes);
};

}
