/*
 * Gives a test a directory with a unique name and small helpers to write, read and count files in
 * it. The destructor deletes the directory with its contents, so paths taken from it are valid
 * only while the object lives.
 */
#pragma once

#include "core/string.h"

#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <string>

// A new folder for one test, gone at its end.
class TemporaryFolder {
public:
    TemporaryFolder()
    {
        // mkdtemp replaces the six X in place, so it needs a writable string.
        std::string name = (std::filesystem::temp_directory_path() / "ycrestura-XXXXXX").string();
        path = mkdtemp(name.data());
    }
    ~TemporaryFolder()
    {
        // With an error code, a failed deletion is ignored instead of thrown out of the
        // destructor.
        std::error_code ignored;
        std::filesystem::remove_all(path, ignored);
    }
    TemporaryFolder(const TemporaryFolder&) = delete;
    TemporaryFolder& operator=(const TemporaryFolder&) = delete;

    YString operator/(const std::string& name) const { return YString::FromUTF8((path / name).string()); }
    void Write(const std::string& name, const std::string& bytes) const
    {
        // The temporary stream closes at the end of the statement, so the bytes can be read once
        // this returns.
        std::ofstream(path / name, std::ios::binary) << bytes;
    }
    std::string Read(const std::string& name) const
    {
        std::ifstream file(path / name, std::ios::binary);
        // A file that can't be opened reads as an empty string.
        return {std::istreambuf_iterator<char>(file), {}};
    }
    int Count() const
    {
        return static_cast<int>(
            std::distance(std::filesystem::directory_iterator(path), std::filesystem::directory_iterator()));
    }

    std::filesystem::path path;
};
