/*
 * Serves the template engine during one run: GetRows has creators fill the relation table and
 * hands out its keys, GetFieldValue finds the row's object by those keys and looks up the field,
 * and FormatValue turns numbers into text. GetRows must come first, because fields, sheet counts
 * and the search for misspelt names read that table. HandleEvent counts pages and draws what the
 * engine can't find or draw itself. Names that got no value are gathered while fields are
 * answered, and FindMisspeltNames sifts them afterwards.
 */
#include "reports/content/tpl_handler.h"

#include <algorithm>
#include <filesystem>
#include <utility>

#include "base/kit/symbol_libraries.h"
#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "bendra/rebar_shapes.h"
#include "corpa/inquire/mesh_sheets.h"
#include "corpa/model/likeness.h"
#include "corpa/records/types.h"
#include "dialogs/object/definitions/attribute_definition.h"
#include "dialogs/object/definitions/definition_store.h"
#include "dialogs/object/engine/value_types.h"
#include "fundora/directory.h"
#include "fundora/file.h"
#include "plana/drawings.h"
#include "reports/content/content_attributes.h"
#include "reports/content/graphic_fields.h"
#include "reports/content/objects/tpl_project.h"
#include "reports/content/report_creation.h"
#include "reports/content/template_drawer.h"
#include "reports/content/template_files.h"
#include "reports/content/value_format.h"
#include "reports/creators/creator_factory.h"

using namespace Wenta;
using namespace std::string_view_literals;

namespace {

// The same number 2 means two things: GetFieldValue returns it when the field has its value, the
// formatting and drawing methods when the engine shall go on by itself.
enum { done = 0, unanswered = 1, answered = 2, leftToEngine = 2 };
// Compared both with the type of a DtValue and with a field's DT_DATA_TYPE, so the order has to
// match the engine's numbers.
enum Type_e { typeNone, typeInteger, typeDouble, typeText };

// Key is either one of the engine's codes or the name of a property. The answer is empty without
// an element or when the engine has no such value, which lets callers keep their own default.
template <class Key>
tplAnswer_t attributeOf(DtElement* element, Key key) {
    const tplValueHolder value = TplMake<DtValue>();
    if (!element || element->GetValue(key, value.get()) != 0) return {};
    if (const char* text; value->GetType() == typeText) {
        value->GetText(&text);
        return text;
    }
    // Whatever isn't text is read as a double, integers too; callers convert back where they need
    // an int.
    double number = 0;
    value->GetDouble(&number);
    return number;
}

bool tellsSize(std::string_view name) {  // however it lies: areas of the sides that are up are those of one object
    constexpr std::string_view sizes[] = {"LENGTH", "WEIGHT", "AREA", "COVER_AREA", "VOLUME", "HEIGHT", "WIDTH", "DIM_", "ANG_", "BENDS"};
    // AREA and AREA_NET pass, AREA_GROSS passes, but a name such as AREA_TOP is the area of one
    // side and doesn't.
    if (name.starts_with("AREA_") && !name.starts_with("AREA_NET") && name != "AREA_GROSS") return false;
    // Only the beginning has to match, so LENGTH_NET counts as a LENGTH. A name with a dot asks
    // for something of another object and is refused.
    return name.find('.') == name.npos && std::ranges::any_of(sizes, [&](std::string_view size) { return name.starts_with(size); });
}

bool isOfAllBars(const tplObject_c& object, std::string_view name) {  // groups of one mark may have more of them or fewer
    return name == "WEIGHT_TOTAL" || (name.starts_with("AREA") && std::string_view(object.GetContentType()) == "REBAR");
}

// A missing element or attribute reads as 0 here and as empty text in textOf, so neither needs a
// check before the call.
double numberOf(DtElement* element, int code) { return tplTypedValueToDouble(attributeOf(element, code).value_or(0)); }
std::string textOf(DtElement* element, int code) { return tplTypedValueToString(attributeOf(element, code).value_or("")); }
std::string fileOf(DtElement& element) { return textOf(&element, DT_FILE_NAME); }

// A date is stored in seconds, which nobody wants to read: a field that is nothing but its name shows it as a date. Empty: it is none.
std::string quantityOfDate(DtElement* element) {
    std::string name = textOf(element, DT_FORMULA), info[3];
    int decimals = 0;
    if (int(numberOf(element, DT_DATA_TYPE)) != typeText) return "";
    // Keeps what follows the last dot: ASSEMBLY.DATE becomes DATE. Without a dot rfind gives npos,
    // npos + 1 is 0, and nothing is erased.
    name.erase(0, name.rfind('.') + 1);
    // The built-in attributes are asked first; the definitions of the user count only for names
    // that aren't a date there.
    if (GetContentAttributeInfo(name, info, decimals) && info[0] == "Date") return "Date";
    diaObjectDBAttribute_c ofUser;
    if (!diaReadAttributeDefinition(name, ofUser)) return "";
    const bool hasTime = ofUser.fieldType == OD_UNIT_DATE_TIME_MIN || ofUser.fieldType == OD_UNIT_DATE_TIME_SEC;
    return hasTime ? "Date&&Time" : ofUser.fieldType == OD_UNIT_DATE ? "Date" : "";
}

}  // namespace

// Fills the table row by row of the template and gives the engine pointers into the handler's own
// vectors. They hold until the next call, so nothing else may change keys, parents or components
// meanwhile. Without rows the three pointers stay untouched and only the count is set.
int tplHandler_c::GetRows(DtTemplate* layout, int** objectKeys, int** componentIds, int** parentKeys, int* count) {
    UpdateRebarShapeEvaluators();  // the user may have corrected a shape since the last list
    headerCount = 0;
    sheets.clear();
    for (DtComponent* component = layout->GetFirstComponent(); component; component = layout->GetNextComponent()) {
        if (component->GetKind() != DT_ROW) {
            // Headers and footers make no objects, but GetRowCount adds them.
            ++headerCount;
        } else if (const auto creator = tplCreateObjectCreator(tplGetRowContentType(*component), m_RunId)) {
            // CreateObjects comes last because it works with the tree, table and source set just
            // before. A content type without a creator adds no rows.
            creator->BuildCreatorTree(*component);
            creator->SetResultTable(table);
            creator->SetSource(m_Mode, m_TemplateObject);
            creator->CreateObjects(m_RunId, objectTable);
        }
    }
    keys.clear();
    parents.clear();
    components.clear();
    for (const auto& row : table.Rows()) {
        keys.push_back(row.key);
        // The engine gets -1 for a row without parent, where the table has 0; AnswerOfRow turns it
        // back.
        parents.push_back(row.parentKey ? row.parentKey : -1);
        components.push_back(row.component);
    }
    if (m_Progress) m_Progress->Begin(2 * keys.size());  // the engine asks for what it sorts by, and later for the rest
    *count = int(keys.size());
    if (*count) {
        *objectKeys = keys.data();
        *componentIds = components.data();
        *parentKeys = parents.data();
    }
    return done;
}

// What is left of a sheet serves in other meshes of the list: all are counted together.
int tplHandler_c::SheetsOf(int mesh, int component) {
    // The first question for a component counts the sheets of all its meshes; later ones only look
    // them up.
    const auto [found, isNew] = sheets.try_emplace(component);
    if (isNew) {
        std::vector<int> meshes;
        for (const auto& row : table.Rows())
            if (row.component == component) meshes.push_back(row.object->GetId());
        std::ranges::sort(meshes);
        // A mesh may stand in several rows but must enter the count once. The sorting is needed
        // for unique, which drops only neighbours.
        meshes.erase(std::ranges::unique(meshes).begin(), meshes.end());
        const std::vector<int> counts = model::CountSheets(meshes);
        for (size_t i = 0; i < meshes.size(); ++i) found->second[meshes[i]] = counts[i];
    }
    // A mesh that isn't among the rows of the component gets 0.
    return found->second[mesh];
}

// False means that the row or its picture wasn't found. True doesn't promise a value: an attribute
// that the object lacks leaves out empty, and GetFieldValue notes the name.
bool tplHandler_c::AnswerOfRow(int component, DtElement* element, int key, int parentKey, const std::string& name, DtValue* out) {
    if (name == "COMPONENT_ID"sv) {
        out->SetInt(component);
        return true;
    }
    // A row at the top was handed out with parent -1 but is stored with 0, so key 7 with parent -1
    // is looked up as 7 with 0. Key 0 keeps its -1.
    tplObject_c* object = table.FindByKeys(key, parentKey == -1 && key != 0 ? 0 : parentKey, component);
    if (!object) return false;
    if (name == "IS_IN_ROW_ABOVE"sv) {  // what it weighs is counted there
        bool isIn = false;
        // Climbs from assembly to assembly until one has a row in the same component. It ends at
        // 0, and also at an assembly that is its own parent, which would otherwise loop forever.
        for (int id = object->GetId(), above; !isIn && (above = models().GetAssemblyService()->GetParentAssembly(id)) && above != id;
             id = above)
            isIn = table.FindRow(above, 0, component) != nullptr;
        out->SetInt(isIn);
        return true;
    }
    if (name == "SHEETS"sv && std::string_view(object->GetContentType()) == "MESH") {
        out->SetInt(SheetsOf(object->GetId(), component));
        return true;
    }
    if (name == "FILENAME"sv && element && element->GetKind() == DT_PICTURE) {
        // A file named in the picture field itself goes before the one made for the object.
        if (tplSetValueFromTyped(attributeOf(element, "ModelName"), out)) return true;
        const auto [id, sub] = table.IdsOfKey(key);
        // The same picture has two names: the path on disk, to see whether it exists, and the one
        // by which the page refers to it, which is the answer.
        std::string made, file;
        tplPictureFileName(id, sub, m_PictureFolder, made);
        if (!tool_exist_file(made)) return false;  // what has no picture gets no broken one
        if (!tplPictureFileName(id, sub, m_PictureFolderName, file)) return false;
        out->SetText(file.c_str());
        return true;
    }
    const bool isReinforcement = models().dbGetObjectType(object->GetId()) == DB_REBAR;  // a sheet lists many of one mark
    const bool isAsked = (m_Mode != tplSourceList || isReinforcement) && tellsSize(name) && !isOfAllBars(*object, name);
    // Sizes are read from the piece that PieceOfMark names for the object, so that objects of one
    // mark show the same numbers. If OfPiece has no object for it, the row's own object answers
    // below.
    const int piece = isAsked ? model::PieceOfMark(object->GetId()) : object->GetId();
    if (const auto like = piece != object->GetId() ? object->OfPiece(piece) : nullptr) return tplLookUpValue(*like, name, 0, out);
    // User attributes are looked up with the data type of the field; 0 stands for all other names.
    tplLookUpValue(*object, name, name.starts_with("CUSTOM.") ? int(numberOf(element, DT_DATA_TYPE)) : 0, out);
    return true;
}

int tplHandler_c::GetFieldValue(DtTemplate* layout, int componentId, int elementId, int key, int parentKey, const char* asked,
                                DtValue* out) {
    DtComponent* component = layout->GetComponent(componentId);
    if (!component || !asked || !out) return unanswered;
    // The engine asks for many fields of one row in turn, so progress moves only when the key
    // changes: keys 5, 5, 7 make two steps. For a repeated key only cancelling is checked.
    if (m_Progress && (std::exchange(lastKey, key) == key ? m_Progress->IsCancelled() : !m_Progress->Next())) return unanswered;
    std::string name = asked;
    // The page and the row in it don't depend on an object, so they are answered before rows and
    // headers part.
    if (name == "PAGE"sv) {
        out->SetInt(page);
        return answered;
    }
    if (name == "ROW_IN_PAGE"sv) {
        out->SetInt(layout->GetRowInPage());
        return answered;
    }

    DtElement* element = layout->GetElement(elementId);
    // In a text field DATE becomes DATE_STR and ASSEMBLY.DATE becomes ASSEMBLY.DATE_STR; fields of
    // other types keep the plain attribute.
    if ((name == "DATE"sv || name.ends_with(".DATE")) && int(numberOf(element, DT_DATA_TYPE)) == typeText) name += "_STR";
    const bool isRow = component->GetKind() == DT_ROW;
    const bool isAnswered = isRow ? AnswerOfRow(componentId, element, key, parentKey, name, out) : tplHeader_c(0, 0).GetValue(name, out);
    // One row without a value is enough to be noted here; whether the name is really unknown is
    // settled later, over all rows.
    if (isRow && out->GetType() == typeNone) emptyNames.insert(name);
    return isAnswered ? answered : unanswered;
}

// Must run before ReleaseObjects: with an empty table no name has a value, and each unknown one
// would be called misspelt.
std::vector<std::string> tplHandler_c::FindMisspeltNames() const {
    const auto isKnown = [](const std::string& name) {
        std::string info[3];
        int decimals = 0;
        diaObjectDBAttribute_c ofUser;
        return GetContentAttributeInfo(name, info, decimals) || diaReadAttributeDefinition(name.substr(name.rfind('.') + 1), ofUser);
    };
    // A value in a single row clears the name, since other rows may simply lack it.
    const auto hasValue = [this](const std::string& name) {
        const tplValueHolder value = TplMake<DtValue>();
        return std::ranges::any_of(table.Rows(), [&](const auto& row) {
            value->Clear();
            if (row.object) tplLookUpValue(*row.object, name, 0, value.get());
            return value->GetType() != typeNone;
        });
    };
    std::vector<std::string> found;
    for (const std::string& name : emptyNames)
        if (!isKnown(name) && !hasValue(name)) found.push_back(name);
    return found;
}

int tplHandler_c::FormatValue(DtTemplate* layout, int, int elementId, int key, DtValue* in, DtValue* out, const char* quantity,
                              const char* unit, const char* accuracy, int decimals) {
    // Only a field without a quantity of its own is tested for a date. The string must live as
    // long as the method, because quantity points into it from the next line on.
    const std::string ofDate = !*quantity && layout ? quantityOfDate(layout->GetElement(elementId)) : "";
    if (!ofDate.empty()) quantity = ofDate.c_str();
    tplValueFormatter_s formatter;
    const int type = in->GetType();
    const bool isList = std::string_view(quantity) == "DistanceList";
    // Text goes back to the engine, except a list of distances, which comes as text and is parsed
    // by the formatter.
    if (type != typeInteger && type != typeDouble && !(type == typeText && isList)) return leftToEngine;
    if (const char* list; isList) {
        in->GetText(&list);
        formatter.text = list;
    }
    in->GetDouble(&formatter.value);
    formatter.SetAccuracy(accuracy);
    formatter.SetDecimals(decimals);
    formatter.hasNoFeet =
        optOptions_c::Get().GetBool("QZR_BOLT_LENGTH_USE_ONLY_INCHES") && models().dbGetObjectType(table.IdsOfKey(key).first) == DB_SCREW;
    std::string text;
    if (!formatter.Format(quantity, unit, text)) {
        // A value may fail though the template is right, such as an empty list of distances. The
        // word is noted only if a usual value fails with it too.
        if (!tplIsKnownFormat(quantity, unit)) qzNoteUnknownTemplateWord(std::string(quantity) + ' ' + unit);
        return leftToEngine;
    }
    out->SetText(text.c_str());
    return done;
}

// Returning done keeps the engine from drawing the element. A symbol goes back to it once its
// library is set; bitmaps and pictures are drawn here.
int tplHandler_c::DrawElement(DtElement& element, double scale, const DtOrigin_s& origin) {
    enum { missingSymbols, missingBitmap };
    const std::string file = fileOf(element);
    switch (element.GetKind()) {
        case DT_SYMBOL:
            if (!kit_dxg_setsymbollibrary(file.c_str())) {
                drawings::Drawings_i::Get()->ReportMissing(file, missingSymbols);
                return done;
            }
            return leftToEngine;
        case DT_BITMAP:
            if (const std::string path = tools::LocateFile(GetTemplateSymbolPath(), file); path.empty())
                drawings::Drawings_i::Get()->ReportMissing(file, missingBitmap);
            else
                GetTemplateDrawer().Bitmap(numberOf(&element, DT_X) * scale + origin.x, numberOf(&element, DT_Y) * scale + origin.y, 0,
                                           numberOf(&element, DT_WIDTH) * scale, numberOf(&element, DT_HEIGHT) * scale,
                                           std::filesystem::absolute(path).c_str());
            return done;
        case DT_PICTURE: tplDrawGraphicField(*this, element, scale, origin); return done;
        default: return leftToEngine;
    }
}

int tplHandler_c::HandleEvent(int event, DtTemplate* layout, int, int elementId, int, double scale, const DtOrigin_s* origin) {
    enum { runBegins = 1, pageBegins, pageEnds, runEnds, draw };
    switch (event) {
        case runBegins: page = 0; return leftToEngine;
        // The count goes from 0 to 1 at the first page, the only one that returns done;
        // GetFieldValue gives this number for PAGE.
        case pageBegins: return ++page == 1 ? done : leftToEngine;
        case pageEnds: return done;
        case draw: {
            DtElement* element = layout->GetElement(elementId);
            // A scale of 0 counts as 1, or the element would shrink to nothing.
            return element && origin ? DrawElement(*element, scale != 0 ? scale : 1, *origin) : leftToEngine;
        }
        default: return leftToEngine;
    }
}

bool tplReadPictureSettings(DtElement* element, tplPictureSettings_s& settings, std::string& fontName, double& fontSize, int& fontColour,
                            int& imageWidth, int& imageHeight) {
    if (const tplAnswer_t value = attributeOf(element, "FontName")) fontName = tplTypedValueToString(*value);
    if (const tplAnswer_t value = attributeOf(element, "FontSize")) fontSize = tplTypedValueToDouble(*value);
    // Each pair ties a property name to the variable it fills, so a new whole-number setting needs
    // only another pair.
    const std::pair<const char*, int*> integers[] = {{"FontColor", &fontColour},
                                                     {"ImageWidth", &imageWidth},
                                                     {"ImageHeight", &imageHeight},
                                                     {"RotationAxis", &settings.rotationAxis},
                                                     {"Exaggeration", &settings.exaggeration},
                                                     {"EndMark", &settings.endMark},
                                                     {"Dimensions", &settings.dimensions},
                                                     {"BendingRadius", &settings.bendingRadius},
                                                     {"BendingAngle", &settings.bendingAngle}};
    for (const auto& [name, target] : integers)
        if (const tplAnswer_t value = attributeOf(element, name)) *target = tplTypedValueToInt(*value);
    // False only without an element; a field that tells none of the settings still returns true.
    return element != nullptr;
}
