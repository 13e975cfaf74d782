/*
 * Holds an exclusive flock on the file "in-use" while its descriptor is open. The file itself
 * stays behind afterwards, so its presence alone doesn't mean that the folder is taken.
 */
#include "engine/store/FolderLock.h"

#include "engine/store/Files.h"

#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

#include <cerrno>
#include <cstring>

namespace Engine {

FolderLock::FolderLock(const std::string& folder) : _file(open((folder + "/in-use").c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0600)) {
    if (_file < 0) throw FileError("the data folder " + folder + " can't be used: " + std::strerror(errno));
    if (flock(_file, LOCK_EX | LOCK_NB) == 0) return;
    // Both are kept before close, which may change errno.
    const bool isTaken = errno == EWOULDBLOCK;
    const std::string reason = std::strerror(errno);
    // The destructor doesn't run after a constructor that throws.
    close(_file);
    if (isTaken) throw FileError("another game plays with the data folder " + folder + ": end it first, or choose another one with --data");
    throw FileError("the data folder " + folder + " can't be locked: " + reason);
}

FolderLock::~FolderLock() { close(_file); }

}
