#include <cstdio>

#include "fenestra/check.h"
#include "fenestra/services.h"

// fenestra_check FOLDER [TEXTS]: reads the descriptions below a folder, and the texts of a language, and prints what they lack.

int main(int count, char** arguments) {
    if (count < 2) {
        std::puts("usage: fenestra_check <folder of descriptions> [<folder of texts>]");
        return 2;
    }
    bool isRead = true;
    for (int i = 1; i < count; ++i) isRead &= dau_addresourcefile(arguments[i]) == 0;  // reports its errors itself
    auto lines = fenestra::FindBrokenLinks();
    for (std::string& line : fenestra::FindUnknownToSystem()) lines.push_back(std::move(line));
    for (const std::string& line : lines) std::puts(line.c_str());
    return isRead && lines.empty() ? 0 : 1;
}
