/*
 * Switches the process to a decimal comma by compiling a small locale of its own in a temporary
 * folder and loading it through LOCPATH. The constructor sets the C library first and the global
 * C++ locale second, then checks with a printed number whether it worked. The destructor undoes
 * both, so objects must not overlap in time with code that expects a decimal point.
 */
#pragma once

#include <clocale>
#include <cstdio>
#include <cstdlib>
#include <locale>
#include <string>

#include "os/process.h"
#include "support/folders.h"

// A library may set the user's language for the whole process. While this object lives, the C library and new C++ streams write 1.234,5.
class CommaLocale {
public:
    CommaLocale() {
        std::string source = "LC_NUMERIC\ndecimal_point \",\"\nthousands_sep \".\"\ngrouping 3;3\nEND LC_NUMERIC\n";
        for (const char* category :
             {"CTYPE", "COLLATE", "MONETARY", "TIME", "MESSAGES", "PAPER", "NAME", "ADDRESS", "TELEPHONE", "MEASUREMENT", "IDENTIFICATION"})
            source += std::string("LC_") + category + "\ncopy \"POSIX\"\nEND LC_" + category + "\n";
        writeFile(folder / "source", source);
        auto made =
            os::Start("localedef", {"-c", "-i", folder / "source", "-f", "ANSI_X3.4-1968", folder / "comma"}, {.output = "/dev/null"});
        // Exit code 1 still passes, as localedef gives it for mere warnings when -c is set.
        if (!made || made->Wait() > 1 || setenv("LOCPATH", folder.path().c_str(), 1) != 0 || !setlocale(LC_ALL, "comma")) return;
        std::locale::global(std::locale(std::locale::classic(), new Numbers_s));
        char text[8];
        std::snprintf(text, sizeof text, "%.1f", 0.5);
        isThere = std::string(text) == "0,5";
    }
    ~CommaLocale() {
        // Setting the classic locale globally also sets the C locale to "C", so the saved one has
        // to be put back after it.
        std::locale::global(std::locale::classic());
        setlocale(LC_ALL, before.c_str());
        unsetenv("LOCPATH");
    }
    CommaLocale(const CommaLocale&) = delete;
    CommaLocale& operator=(const CommaLocale&) = delete;

    explicit operator bool() const { return isThere; }  // false where no locale can be made (package locales)

private:
    struct Numbers_s : std::numpunct<char> {
        char do_decimal_point() const override { return ','; }
        char do_thousands_sep() const override { return '.'; }
        std::string do_grouping() const override { return "\3"; }
    };

    // Initialised before the constructor's body changes anything; the copy is needed because a
    // later setlocale may overwrite the returned text.
    const std::string before = setlocale(LC_ALL, nullptr);
    TemporaryFolder folder;
    bool isThere = false;
};
