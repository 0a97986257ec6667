#pragma once

// The one way to write a file: new content goes beside it, to the disk, and then takes its place in one go. Nobody sees half of it, and
// when the disk is full the old file stays. The name beside it is random: who sends a folder can't lay a link there that leads elsewhere.

#include <string>
#include <string_view>

namespace os {

class NewFile_c {
public:
    explicit NewFile_c(std::string target, std::string_view extension = ".tmp");  // makes the file, empty
    ~NewFile_c();                                                                 // removes what has not taken its place
    NewFile_c(const NewFile_c&) = delete;
    NewFile_c& operator=(const NewFile_c&) = delete;

    const std::string& Path() const { return beside; }  // to be written and closed; "" when it can't be made
    bool Replace();                                     // false: the old file is as it was

private:
    std::string target, beside;
};

bool CopyFile(const std::string& from, const std::string& to);  // byte by byte; makes the folder of the copy

// Before a file is written where it stands, as logs are: what else it is called keeps what it holds. False: it can't be written so.
bool KeepOtherNames(const std::string& path);

// For those that deal with several files, or with folders, in one go.
std::string NameBeside(const std::string& target, std::string_view extension = ".tmp");  // random, and free
std::string MakeBeside(const std::string& target, std::string_view extension = ".tmp");  // an empty file of such a name; "" on failure
void RemoveLeftBeside(const std::string& target);  // by a program that ended while it wrote, a day ago or longer

}  // namespace os
