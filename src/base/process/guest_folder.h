#pragma once

// While a model is open, its folder is the working folder of the system. A program that has loaded the system as a library has one of its
// own: it finds it again after each call.

#include <filesystem>

bool applIsGuest();  // the system is a library of such a program

class applGuestFolder_c {  // around a call of such a program
public:
    applGuestFolder_c();
    ~applGuestFolder_c();
    applGuestFolder_c(const applGuestFolder_c&) = delete;
    applGuestFolder_c& operator=(const applGuestFolder_c&) = delete;

private:
    bool isOutermost = false;  // a call may cause another
    std::filesystem::path folder;
};
