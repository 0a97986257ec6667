#include "openapi/drawings/reinforcement_exports.h"

#include "drawings/properties/stored_attributes.h"
#include "openapi/drawings/type_conversions.h"
#include "plana/visits.h"

namespace {

constexpr int meshKind = 3;

// --- Looks -------------------------------------------------------------------------------------------------

// Each value goes through its conversion, whatever became of those before.
class Checks_c {
public:
    Checks_c& operator&=(bool isSound) {
        areSound &= isSound;
        return *this;
    }
    explicit operator bool() const { return areSound; }

private:
    bool areSound = true;
};

template <class Bars>
void tellLines(const Bars& bars, dotGrRebarAttributes_t& out, Checks_c& checks) {
    checks &= ConvertRebarPresentationToDotRebarPresentation(bars.representation, out.representation);
    dotGrCheckSmallCode(true, bars.line_type, out.visible.type);  // one of the office is told as 1
    dotGrCheckSmallCode(true, bars.HiddenLineType, out.hidden.type);
    out.visible.colour = bars.line_colour;
    out.hidden.colour = bars.HiddenLineColour;
    out.areHiddenByParts = bars.DrawHiddenLinesHiddenByPart != 0;
    out.areHiddenByBars = bars.DrawHiddenLinesHiddenByRebar != 0;
}

bool tellLooks(const drPart_s& part, bool isMesh, dotGrRebarAttributes_t& out) {
    Checks_c checks;
    const drBars_s& bars = part.bars;
    const drMesh_s& mesh = part.mesh;
    out.visibility = out.meshVisibility[0] = out.meshVisibility[1] = out.straightEnd = out.hookedEnd = 1;
    out.meshSymbol = 0;
    out.meshSymbolSize = 0;
    if (isMesh) {
        tellLines(mesh, out, checks);
        checks &= ConvertRebarVisibilityToDotRebarVisibility(mesh.visibility_longitudinal, out.meshVisibility[0]);
        checks &= ConvertRebarVisibilityToDotRebarVisibility(mesh.visibility_crossing, out.meshVisibility[1]);
        out.meshSymbol = mesh.symbol_number;
        out.meshSymbolSize = mesh.symbol_size;
    } else {
        tellLines(bars, out, checks);
        checks &= ConvertRebarVisibilityToDotRebarVisibility(bars.visibility_in_groups, out.visibility);
        checks &= ConvertStraightEndSymbolTypeToDotStraightEndSymbolType(bars.straight_symbol, out.straightEnd);
        checks &= ConvertHookedEndSymbolTypeToDotStraightEndSymbolType(bars.hooked_symbol, out.hookedEnd);
    }
    return bool(checks);
}

template <class Bars>
void takeLines(const dotGrRebarAttributes_t& from, Bars& bars, Checks_c& checks) {
    checks &= ConvertDotRebarPresentationToRebarPresentation(from.representation, bars.representation);
    checks &= dotGrTakeSmallCode(true, from.visible.type, bars.line_type);
    checks &= dotGrTakeSmallCode(true, from.hidden.type, bars.HiddenLineType);
    bars.line_colour = from.visible.colour;
    bars.HiddenLineColour = from.hidden.colour;
    bars.DrawHiddenLinesHiddenByPart = from.areHiddenByParts != 0;
    bars.DrawHiddenLinesHiddenByRebar = from.areHiddenByBars != 0;
}

// Another visibility takes the place of a bar that was chosen by hand.
void takeVisibility(int code, int& visibility, bool& isChosen, Checks_c& checks) {
    const int before = visibility;
    checks &= ConvertDotRebarVisibilityToRebarVisibility(code, visibility);
    if (visibility != before) isChosen = false;
}

bool takeLooks(const dotGrRebarAttributes_t& from, bool isMesh, drPart_s& part) {
    Checks_c checks;
    if (isMesh) {
        drMesh_s mesh = part.mesh;
        takeLines(from, mesh, checks);
        takeVisibility(from.meshVisibility[0], mesh.visibility_longitudinal, part.custom1, checks);
        takeVisibility(from.meshVisibility[1], mesh.visibility_crossing, part.custom2, checks);
        checks &= dotAreNumbers({&from.meshSymbolSize, 1});
        mesh.symbol_number = from.meshSymbol;
        mesh.symbol_size = from.meshSymbolSize;
        dotGrSetOwn(mesh, part.mesh);
    } else {
        drBars_s bars = part.bars;
        takeLines(from, bars, checks);
        takeVisibility(from.visibility, bars.visibility_in_groups, part.custom1, checks);
        checks &= ConvertDotStraightEndSymbolTypeToStraightEndSymbolType(from.straightEnd, bars.straight_symbol);
        checks &= ConvertDotHookedEndSymbolTypeToHookedEndSymbolType(from.hookedEnd, bars.hooked_symbol);
        dotGrSetOwn(bars, part.bars);
    }
    return bool(checks);
}

// --- Places ------------------------------------------------------------------------------------------------

bool tellPlace(double place, double& out) {
    const bool isSound = place >= 0 && place <= 1;
    out = isSound ? place : 0.5;
    return isSound;
}

bool takePlace(double wanted, double& place, bool& isChosen) {  // one that is as it was chooses no bar
    double sound = 0;
    const bool isSound = tellPlace(wanted, sound);
    if (sound != place) {
        place = sound;
        isChosen = true;
    }
    return isSound;
}

bool tellPlaces(const drPart_s& part, bool isMesh, dotGrRebar_t& out) {
    if (!isMesh) return tellPlace(part.t1, out.place);
    const bool isSound = tellPlace(part.t1, out.meshPlaces[0]);
    return tellPlace(part.t2, out.meshPlaces[1]) && isSound;
}

bool takePlaces(const dotGrRebar_t& from, bool isMesh, drPart_s& part) {
    if (!isMesh) return takePlace(from.place, part.t1, part.custom1);
    const bool isSound = takePlace(from.meshPlaces[0], part.t1, part.custom1);
    return takePlace(from.meshPlaces[1], part.t2, part.custom2) && isSound;
}

// --- Requests ----------------------------------------------------------------------------------------------

bool tell(const drRebar_c& rebar, dotGrRebar_t& out) {
    const bool isMesh = rebar.GetKind() == meshKind;
    dotGrFillModelObjectHeader(out, rebar, rebar.GetModelId());
    const bool arePlacesSound = tellPlaces(rebar.Fields(), isMesh, out);
    return tellLooks(rebar.Fields(), isMesh, out.attributes) && arePlacesSound;
}

bool select(dotGrRebar_t& record) {
    const std::unique_ptr<drRebar_c> rebar = dotGrFind<drRebar_c>(record.head);
    return rebar && tell(*rebar, record);
}

bool refuseInsert(dotGrRebar_t&) { return qzAssert(false, "!\"Model objects cannot be inserted\""); }

bool modify(dotGrRebar_t& record) {
    const std::unique_ptr<drRebar_c> rebar = dotGrFind<drRebar_c>(record.head);
    const int world = dotGrViewIdToWorld(record.head.view.id);
    if (!rebar || !world) return false;
    const bool isMesh = rebar->GetKind() == meshKind;
    const bool areLooksSound = takeLooks(record.attributes, isMesh, rebar->Fields());
    if (!takePlaces(record, isMesh, rebar->Fields()) || !areLooksSound || !rebar->SetView(world) || !rebar->Modify()) return false;
    if (dotGrHideObject(rebar->GetId(), world, record.visibility.request)) rebar->Select();
    return tell(*rebar, record);
}

}  // namespace

uint32_t dotGrExportReinforcementHandler(dotGrRebar_t* rebar) {
    dotGrServe(rebar, {.remove = dotGrDelete, .insert = refuseInsert, .modify = modify, .select = select});
    return 0;
}

uint32_t dotGrExportReinforcementBaseAttributesHandler(dotGrRebarAttributes_t* attributes) {
    const auto read = [](dotGrRebarAttributes_t& out) {
        const drawings::EmptyDrawing_c drawing;
        drPart_s part;
        part.kind = GR_K_REBAR;
        const std::string file = dotRead(out.file);
        return !file.empty() && gr_stored_attributes_to_record(part.type, part.kind, file, part) && tellLooks(part, false, out);
    };
    return attributes && !dotServeModel(read, attributes);
}
