/*
 * Reads named values of one model object straight from the content classes. The id decides the
 * content type, tplCreateContent makes the object for it, and tplEvaluateAttributes asks that
 * object for one name after another and spreads each value over the caller's arrays. The function
 * for a single name passes its own variables as arrays of one element and goes the same way.
 */
#include "reports/content/object_attributes.h"

#include "base/model_library.h"
#include "corpa/inquire/content_value.h"
#include "reports/content/objects/tpl_bolt.h"

namespace {

enum Wanted_e { wantedInteger, wantedDouble, wantedText, wantedAny };
enum Type_e { typeNone, typeInteger, typeDouble, typeText };

// A group of studs or of holes alone gets its own content type, as those classes answer some names
// differently from bolts.
const char* contentTypeOf(int id) {  // null: it has none
    switch (tplGetBoltKind(id)) {
        case tplBoltKind_e::Studs: return "STUD";
        case tplBoltKind_e::HolesOnly: return "HOLE";
        default: return model::GetContentType(id);
    }
}

bool tplEvaluateAttributes(std::span<const std::string> names, tplObject_c& object, int wanted, std::vector<std::string>& texts,
                           int* integers, double* reals, int* found, int* types) {
    constexpr size_t mostNames = 10;
    bool isAnyFound = false;
    for (size_t i = 0; i < std::min(names.size(), mostNames); ++i) {
        const tplValueHolder value = Wenta::TplMake<Wenta::DtValue>();
        // The lookup counts types from 1 and takes 0 for any, so 0, 1 and 2 become 1, 2 and 3, and
        // 3 wraps round to 0.
        if (wanted >= wantedInteger && wanted <= wantedAny) tplLookUpValue(object, names[i], (wanted + 1) % 4, value.get());
        const int type = value->GetType();
        const bool isWhole = type == typeInteger, isNumber = isWhole || type == typeDouble;
        found[i] = wanted == wantedText      ? type == typeText
                   : wanted == wantedInteger ? isWhole
                   : wanted == wantedDouble  ? isNumber
                                             : type != typeNone;
        if (!found[i]) {
            // Keeps texts beside the names when texts are wanted. With any type wanted, only text
            // values are appended, so positions don't match there.
            if (wanted == wantedText) texts.emplace_back("Error");
            continue;
        }
        const auto isWanted = [wanted](int kind) { return wanted == kind || wanted == wantedAny; };
        if (isWanted(wantedInteger)) integers[i] = 0;
        if (isWanted(wantedDouble)) reals[i] = 0;
        if (isWanted(wantedInteger) && type == typeInteger) value->GetInt(&integers[i]);
        if (isWanted(wantedDouble) && type == typeDouble) value->GetDouble(&reals[i]);
        // A whole 7 wanted as a double gives 7.0. Wanted as any type, it goes to integers and its
        // double stays 0.
        if (int whole = 0; wanted == wantedDouble && isWhole) {
            value->GetInt(&whole);
            reals[i] = whole;
        }
        if (const char* text; isWanted(wantedText) && type == typeText) {
            value->GetText(&text);
            texts.emplace_back(text);
        }
        if (types) types[i] = type;
        isAnyFound = true;
    }
    return isAnyFound;
}

}  // namespace

bool tplGetObjectAttributes(std::span<const std::string> names, int id, int wanted, std::vector<std::string>& texts, int* integers,
                            double* reals, int* found, int* types) {
    const char* contentType = contentTypeOf(id);
    return contentType && tplEvaluateAttributes(names, *tplCreateContent(contentType, id), wanted, texts, integers, reals, found, types);
}

bool tplGetObjectAttribute(const std::string& name, int id, std::string& text, int& integer, double& real, int& type, int wanted) {
    std::vector<std::string> texts;
    // Stays 0 if the object has no content type, as nothing is written then.
    int found = 0;
    tplGetObjectAttributes({&name, 1}, id, wanted, texts, &integer, &real, &found, &type);
    if (texts.size() == 1) text = texts[0];
    return found;
}
