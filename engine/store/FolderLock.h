#pragma once
#include <string>

namespace Engine {

// Keeps a data folder for one game: two would overwrite each other's files. It ends with the process, however that ends.
class FolderLock {
public:
    // Raises FileError while another game has it.
    explicit FolderLock(const std::string& folder);
    ~FolderLock();
    FolderLock(const FolderLock&) = delete;
    FolderLock& operator=(const FolderLock&) = delete;

private:
    int _file;
};

}
