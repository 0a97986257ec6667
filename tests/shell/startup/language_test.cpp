/*
 * Follows a change of language through the program: the language files found, the code for
 * dialogs, the locale of the thread and the flag for single bytes. Setting the language alone
 * isn't enough, so the test calls the dialog kit, thread and flag functions after it, in the order
 * that the guard at the end uses as well. All of this is state of the whole process.
 */
#include "shell/startup/appl_language.h"

#include <gtest/gtest.h>

#include "base/options/opt_options.h"
#include "base/process/appl_resources.h"
#include "base/process/appl_single_byte.h"
#include "fenestra/services.h"
#include "os/text.h"
#include "shell/startup/appl_environments.h"
#include "support/system.h"

namespace {

std::string heard;
void hear(const char* name) { heard += std::string(name) + " after " + applGetLanguage() + ';'; }

struct English_s {  // for the tests that follow
    ~English_s() {
        // Comes first, so that the return to English is no longer told to the test's callback.
        applSetLanguageChangedCallback(nullptr);
        applSetApplicationFileName(runFolder() + "/bin/VorskGirdex");
        optOptions_c::Get().SetString("QZ_STD_LOCALE", "");
        applSetApplicationLanguage("ENGLISH");
        applSetDialogKitLanguage();
        applSetThreadLanguage();
        applInitSingleByteFlag();
    }
};

}  // namespace

TEST(Language, IsChosenByNameAndToldToWhomItConcerns) {
    System system;
    const English_s english;
    // Two of these count: case doesn't matter in Lang_ENU.ini, xyz is no known language, and the
    // fonts file is no language file.
    for (const char* name : {"Lang_ENU.ini", "lang_deu.ini", "lang_xyz.ini", "fonts_fra.ini"}) writeFile(system / name, "");
    applSetApplicationFileName(system / "VorskGirdex");
    tool_strlist_t names;
    ASSERT_EQ(applGetAvailableLanguages(&names), 2);
    EXPECT_STREQ(names.items[0], "ENGLISH");
    EXPECT_STREQ(names.items[1], "GERMAN");
    vgFreeStringTable(&names);

    applSetLanguageChangedCallback(hear);
    // A known site locale replaces the locale of the language but leaves its code and the single
    // byte flag alone, as with Japanese. An unknown one is ignored, and an unknown language falls
    // back to English.
    const struct {
        const char *name, *siteLocale, *code;
        int locale, isSingleByte;
    } cases[] = {{"ENGLISH", "", "enu", 9, 1},       {"RUSSIAN", "", "rus", 25, 0},
                 {"CZECH", "", "csy", 1029, 1},      {"ENGLISH", "japanese", "enu", 1041, 1},
                 {"GERMAN", "klingon", "deu", 7, 1}, {"KLINGON", "", "enu", 9, 1}};
    for (const auto& [name, siteLocale, code, locale, isSingleByte] : cases) {
        optOptions_c::Get().SetString("QZ_STD_LOCALE", siteLocale);
        EXPECT_EQ(applSetApplicationLanguage(name), 1);
        applSetDialogKitLanguage();
        applSetThreadLanguage();
        applInitSingleByteFlag();
        EXPECT_STREQ(das_getcurrentlanguage(), code) << name;
        EXPECT_EQ(os::GetThreadLocale(), locale) << name << siteLocale;
        EXPECT_EQ(applIsSingleByteLanguage(), isSingleByte) << name;
    }
    // The callback runs before the change, so applGetLanguage still gives the old name. The first
    // ENGLISH is missing because nothing changed.
    EXPECT_EQ(heard, "RUSSIAN after ENGLISH;CZECH after RUSSIAN;ENGLISH after CZECH;GERMAN after ENGLISH;KLINGON after GERMAN;");

    applSetLanguageChangedCallback(nullptr);
    // The first round finds ENGLISH after the unknown KLINGON; the second finds the GERMAN that
    // the first has chosen.
    for (const char* atNextStart : {"ENGLISH", "GERMAN"}) {
        applUseChosenLanguage();
        EXPECT_EQ(applGetLanguage(), atNextStart);
        applSetApplicationLanguage("GERMAN");
        applSetLanguageChangedCallback(nullptr);
    }
    EXPECT_EQ(applSetApplicationLanguage(""), 0);
}
