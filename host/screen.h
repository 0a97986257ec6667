#pragma once

#include <filesystem>
#include <string>
#include <vector>

// The presenter, which puts the library's dialog kit on a screen. It is loaded only when it is wanted.
class Screen_c {
public:
    Screen_c(const std::filesystem::path& library, void (*print)(const char*)) : library(library), print(print) {}
    ~Screen_c();

    bool Open();  // false without a display or a presenter; tells why when there seems to be a display

    // Needs no display. Shows the described dialogs besides what is open, and saves a picture of each window.
    bool SavePictures(const std::string& folder, const std::vector<std::string>& dialogs);

private:
    bool Start(bool isOffscreen);

    const std::filesystem::path library;
    void (*const print)(const char*);
    void* presenter = nullptr;
};
