/*
 * Keeps the name of the interface language and turns it into what other parts need: a code for
 * .ini names, a locale, a charset and a single-byte flag. One table, languages, feeds all of
 * these, and its upper-case names are the keys. The name must be stored first, by
 * applSetApplicationLanguage or applUseChosenLanguage; the steps of application_init then read it.
 * A name that the table lacks is kept as it is, and the readers fall back to the values of
 * English.
 */
#include "shell/startup/appl_language.h"

#include <algorithm>
#include <iterator>
#include <string_view>

#include "base/options/appl_settings_file.h"
#include "base/options/opt_options.h"
#include "base/process/appl_path.h"
#include "base/process/appl_resources.h"
#include "base/process/appl_single_byte.h"
#include "fenestra/services.h"
#include "fundora/directory.h"
#include "fundora/file.h"
#include "fundora/log.h"
#include "os/environment.h"
#include "os/text.h"
#include "shell/settings/appl_locale_init.h"

namespace {

// The defaults suit most rows; only the languages that aren't single-byte spell out the last two
// members.
struct Language_s {
    const char *name, *code;
    int locale;
    const char* logLine;
    int charset = 1;
    bool isSingleByte = true;
};
const Language_s languages[] = {
    {"NONE", "none", 0, nullptr},
    {"ENGLISH", "enu", 9, "Language: English \n"},
    {"DUTCH", "nld", 19, "Language: Dutch \n"},
    {"FRENCH", "fra", 12, "Language: French \n"},
    {"GERMAN", "deu", 7, "Language: German \n"},
    {"ITALIAN", "ita", 16, "Language: Italian \n"},
    {"SPANISH", "esp", 10, "Language: Spanish \n"},
    {"JAPANESE", "jpn", 1041, "Language: Japanese \n", 128, false},
    {"CHINESE SIMPLIFIED", "chs", 2052, "Language: Chinese simplified\n", 1, false},
    {"CHINESE TRADITIONAL", "cht", 1028, "Language: Chinese traditional\n", 1, false},
    {"CZECH", "csy", 1029, "Language: Czech \n"},
    {"PORTUGUESE BRAZILIAN", "ptb", 1046, "Language: Portuguese Brazilian \n"},
    {"HUNGARIAN", "hun", 14, "Language: Hungarian \n"},
    {"POLISH", "plk", 21, "Language: Polish \n"},
    {"PORTUGUESE", "ptg", 22, "Language: Portuguese \n"},
    {"RUSSIAN", "rus", 25, "Language: Russian \n", 204, false},
};
// Taken by position: a row put in before ENGLISH would change the fallback of the whole file.
const Language_s& english = languages[1];

// Names of locales that a site may ask for in QZ_STD_LOCALE
struct Locale_s {
    const char* name;
    int id;
};
const Locale_s siteLocales[] = {
    {"japanese", 1041}, {"chinese-simplified", 2052}, {"chinese-traditional", 1028}, {"russian_us.1251", 25}, {"korean_korea.949", 18}};

std::string language;
applLanguageCallback_t languageChanged = nullptr;

// Null when no row has exactly this name: "ENGLISH" is found, "English" isn't.
const Language_s* findLanguage(std::string_view name) {
    const auto found = std::ranges::find(languages, name, &Language_s::name);
    return found != std::end(languages) ? found : nullptr;
}

bool setLocale(int id) {
    applSetStartupLocale(id);
    return os::SetThreadLocale(id);
}

// With "GERMAN" and the prefix "lang_" this reads lang_deu.ini; an unknown language reads the enu
// file.
void readSettings(const std::string& prefix) {
    applReadSettingsFile(applJoinPath(applGetApplicationFolder(), prefix + applLanguageCode(language.c_str()) + ".ini"), 0);
}

}  // namespace

int applSetApplicationLanguage(const char* name) {
    if (!name || !*name) return 0;
    // Setting the same name again calls nobody, so nothing is saved for it.
    if (languageChanged && language != name) languageChanged(name);
    language = name;
    return 1;
}

void applUseChosenLanguage() {
    static const std::string file = os::KnownFolder(os::Folder_e::Settings) + "/language";
    tool_strlist_t installed;
    applGetAvailableLanguages(&installed);
    const std::string chosen = tools::LoadFile(file).value_or("");
    // An empty text, or a language removed since, isn't among the installed names and gives
    // English.
    applSetApplicationLanguage(tool_strlist_contains(&installed, chosen.c_str()) ? chosen.c_str() : english.name);
    tool_strlist_free(&installed);
    // Registered last, so that in a first call the choice just read isn't written back. The lambda
    // needs no capture, for file is static, and so it converts to a plain function pointer.
    applSetLanguageChangedCallback([](const char* name) { tools::SaveFile(file, name); });
}

applLanguageCallback_t applSetLanguageChangedCallback(applLanguageCallback_t callback) { return languageChanged = callback; }

int applGetAvailableLanguages(tool_strlist_t* list) {
    if (!list) return 0;
    auto files = tools::CachedFileSystem_c::GetSystemFiles(applGetApplicationFolder(), ".ini", "lang_");
    // The codes of the table are lower case; a file name in capitals would not match them
    // otherwise.
    for (std::string& file : files) file = os::ToLower(file);
    for (const Language_s& row : languages)
        if (std::ranges::count(files, std::string("lang_") + row.code + ".ini")) tool_strlist_add(list, row.name);
    return list->count;
}

const std::string& applGetLanguage() {
    qzAssert(language.size() > 2, "s_Language.length() > 2");
    return language;
}

const char* applLanguageCode(const char* name) {
    const Language_s* row = name ? findLanguage(name) : nullptr;
    return (row ? *row : english).code;
}

void da_getsplashinfo2() { os::SetEnv("QZ_LANGUAGE", language); }

int applSetDialogKitLanguage() {
    const Language_s* row = findLanguage(applGetLanguage());
    readSettings("lang_");
    readSettings("fonts_");  // before those of the login, which win over them
    das_setcurrentlanguage(applLanguageCode(language.c_str()), row ? row->charset : 1);
    return 1;
}

void applSetThreadLanguage() {
    if (const std::string wanted = optOptions_c::Get().GetString("QZ_STD_LOCALE"); !wanted.empty()) {
        if (const auto site = std::ranges::find(siteLocales, wanted, &Locale_s::name); site != std::end(siteLocales)) {
            if (setLocale(site->id)) return logPrintf(1, "Language: '%s'\n", wanted.c_str());
            logPrintf(1, "Unable to set language '%s'\n", wanted.c_str());
        } else {
            setLocale(english.locale);
            logPrintf(1, "Language: 'English'\n");
        }
    }
    // Reached unless a locale of the site has been set above. NONE has no log line and is treated
    // like an unknown name.
    const Language_s* row = findLanguage(language);
    if (!row || !row->logLine) {
        logPrintf(1, "Unable to set language (unknown language '%s')\n", language.c_str());
        row = &english;
    }
    if (setLocale(row->locale))
        logText(1, row->logLine);
    else
        logPrintf(1, "Unable to set language '%s'\n", language.c_str());
    // setLocale stores the wanted locale even when the thread refuses it; here the one that really
    // holds replaces it.
    applSetStartupLocale(os::GetThreadLocale());
}

int applInitSingleByteFlag() {
    const Language_s* row = findLanguage(language);
    applSetSingleByteLanguage(!row || row->isSingleByte);
    return 1;
}
