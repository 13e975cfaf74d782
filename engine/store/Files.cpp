/*
 * Reads, writes, moves and deletes files with POSIX calls and std::filesystem, after FullPath has
 * placed the path in the data folder. A failed call ends in a FileError, but Exists answers false,
 * and so does Delete for a missing file. WriteSafely joins the other methods in a fixed order:
 * write and flush a neighbour file, rename it over the old one, flush the folder.
 */
#include "engine/store/Files.h"

#include "engine/Engine.h"

#include <fcntl.h>
#include <unistd.h>

#include <cerrno>
#include <cstring>
#include <filesystem>

namespace Engine {

namespace {

// Reads errno, so call it right after the call that failed. The message names the file without its
// folders.
[[noreturn]] void Fail(const char* action, const std::string& path) {
    throw FileError(std::string(action) + " \"" + std::filesystem::path(path).filename().string() + "\" failed: " + std::strerror(errno));
}

struct Descriptor {
    int Number;
    ~Descriptor() {
        if (Number >= 0) close(Number);
    }
};

}

// An absolute path replaces the data folder, as the / operator does it; an empty one gives the
// data folder itself.
std::string Files::FullPath(const std::string& path) { return (std::filesystem::path(Options().DataFolder) / path).string(); }

bool Files::Exists(const std::string& path) {
    std::error_code ignored;
    return std::filesystem::exists(FullPath(path), ignored);
}

std::string Files::ReadAll(const std::string& path) {
    const Descriptor file{open(FullPath(path).c_str(), O_RDONLY | O_CLOEXEC)};
    if (file.Number < 0) Fail("reading", path);
    std::string bytes;
    char buffer[65536];
    while (true) {
        const ssize_t count = read(file.Number, buffer, sizeof buffer);
        if (count == 0) return bytes;
        if (count > 0) bytes.append(buffer, static_cast<std::size_t>(count));
        else if (errno != EINTR) Fail("reading", path);
    }
}

void Files::Write(const std::string& path, std::string_view bytes) {
    const Descriptor file{open(FullPath(path).c_str(), O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC, 0600)};
    if (file.Number < 0) Fail("writing", path);
    // write may take fewer bytes than offered; the next round offers the rest. After EINTR the
    // same bytes are tried again.
    while (!bytes.empty()) {
        const ssize_t count = write(file.Number, bytes.data(), bytes.size());
        if (count >= 0) bytes.remove_prefix(static_cast<std::size_t>(count));
        else if (errno != EINTR) Fail("writing", path);
    }
    // Before the rename in WriteSafely, else the new name could reach the device ahead of its
    // content.
    if (fsync(file.Number) != 0) Fail("writing", path);
}

void Files::Replace(const std::string& from, const std::string& to) {
    if (std::rename(FullPath(from).c_str(), FullPath(to).c_str()) != 0) Fail("moving", from);
}

bool Files::Delete(const std::string& path) {
    if (unlink(FullPath(path).c_str()) == 0) return true;
    if (errno == ENOENT) return false;
    Fail("deleting", path);
}

void Files::CreateFolder(const std::string& path) {
    std::error_code error;
    std::filesystem::create_directories(FullPath(path), error);
    if (error) throw FileError("making the folder \"" + path + "\" failed: " + error.message());
}

void Files::FlushFolder(const std::string& path) {
    const Descriptor folder{open(FullPath(path).c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC)};
    if (folder.Number < 0 || fsync(folder.Number) != 0) Fail("flushing", path);
}

void Files::WriteSafely(const std::string& path, std::string_view bytes) {
    Write(path + "_new", bytes);
    Replace(path + "_new", path);
    FlushFolder(std::filesystem::path(path).parent_path().string());
}

}
