/*
 * Decides whether a name may be given to a new cross section and tells the user why not. A name
 * runs through a fixed chain of tests, and the first that fails yields its code from
 * edobNameFault_e. That code leaves through the fault parameter, and the message function turns it
 * into a text by position, so the order of the enum and of the message table belong together.
 */
#include "catalogs/sketch/cross_section_names.h"

#include <algorithm>
#include <array>

#include "base/catalog_library.h"
#include "base/options/opt_options.h"
#include "dialogs/questions/question.h"
#include "fundora/text.h"
#include "indexa/profile_manager.h"

namespace {

constexpr size_t longestName = 8;
constexpr std::array reserved = {"UNNAMED", "MM", "MD", "DD", "SYMBOL"};

// Counts the bytes that do not continue a character (10xxxxxx), so "Å" with its two bytes counts
// as one letter.
size_t countLetters(const std::string& name) {  // UTF-8
    return static_cast<size_t>(std::ranges::count_if(name, [](char c) { return (c & 0xC0) != 0x80; }));
}

// The accented letters become "A" in the function's own copy, so that the rest can be tested byte
// by byte: "BÖX" turns into "BAX" and passes, "HE200" fails by its digits.
bool hasOthers(std::string name) {
    for (const char* letter : {"Å", "Ä", "Ö", "å", "ä", "ö"}) StdStringReplaceAll(name, letter, "A");
    return !std::ranges::all_of(name, [](char c) { return (c >= 'A' && c <= 'Z') || (c >= 'a' && c <= 'z'); });
}

int faultOf(const std::string& name) {
    int fault = edobNameFine;
    if (name.empty()) return edobNameEmpty;
    if (countLetters(name) > longestName) return edobNameTooLong;
    // Without a profile manager the name counts as taken; this also keeps the calls below from a
    // null pointer.
    if (!profiles() || std::ranges::count(reserved, name)) return edobNameTaken;
    // A stored sketch may be replaced; saving it asks.
    const bool isSketch = profiles()->IsSketchedProfile(name);
    if (!isSketch && !profiles()->IsNameFree(name)) return profiles()->GetDefinitionKind(name) == 2 ? edobNameOfDefinition : edobNameTaken;
    if (edobNameContainsParametricSeparator(name, fault)) return fault;
    return hasOthers(name) ? edobNameHasOthers : edobNameFine;
}

}  // namespace

bool edobNameContainsParametricSeparator(const std::string& name, int& fault) {
    const std::string separators = optOptions_c::Get().GetString("QZ_PARAMETRIC_PROFILE_SEPARATOR");
    const bool has = name.find_first_of(separators) != name.npos;
    if (has) fault = edobNameHasSeparator;
    return has;
}

bool edobIsValidNewCrossSectionName(const std::string& name, int& fault) { return (fault = faultOf(name)) == edobNameFine; }

void diaShowProfileNameMessage(int fault) {
    constexpr std::array messages = {"albl_ProfileNameCanNotBeEmpty",        "albl_ProfileNameCanBeMaximumEightCharacter",
                                     "albl_ProfileNameAlreadyExists",        "albl_ProfileNameContainsParameterProfileSeparators",
                                     "albl_ProfileNameConsistNonCharacters", "albl_ProfileNameAlreadyExists"};
    // Fault codes with a text start at 1, hence the index fault - 1: edobNameTooLong is 2 and
    // takes messages[1]. edobNameFine and codes above 6 show nothing.
    if (fault < edobNameEmpty || fault > std::ssize(messages)) return;
    diaQuestion_c question;
    question.SetThirdText("warning");
    question.SetTitle("albl_IllegalProfileDefinition");
    question.SetMessage(messages[static_cast<size_t>(fault) - 1]);
    question.SetButton1("albl__Close", 1);
    question.Ask();
}
