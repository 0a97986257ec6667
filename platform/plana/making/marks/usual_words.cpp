// What a mark says when the settings have no words for it.

#include "plana/making/marks/wanted.h"

#include <algorithm>
#include <iterator>
#include <string>
#include <vector>

#include "corpa/objects/bars.h"
#include "corpa/objects/bolts.h"
#include "corpa/objects/co_rebar.h"
#include "corpa/records/connectors.h"
#include "corpa/records/part.h"
#include "corpa/records/rebar.h"
#include "plana/contents.h"
#include "plana/making/making.h"
#include "plana/making/settings.h"
#include "plana/making/shapes.h"
#include "plana/mark_words.h"
#include "plana/state.h"

namespace drawings {

namespace {

// Composes the words of marks and keeps them up to date. contentFor takes the words of the
// settings where there are some; otherwise contentOf builds them from the traits that subjectOf
// reads off the model. When an object has changed, followSubjects builds its words again, but only
// replaces those that areUsualWords recognises, which it does by building the variants and
// comparing. So a trait that contentOf comes to use must also be varied in areUsualWords, or older
// words pass for written ones and stay as they are.
constexpr char usualDistance[] = "CC_MAX";

enum Bars_e { SINGLE_BARS, SPREAD_BARS, CATALOG_MESH };
// Decides whether a mark of reinforcement tells a distance, a catalog name or neither. A mesh
// without a catalog name is treated like a single bar, and so is an object that is no
// reinforcement.
Bars_e barsOf(int object) {
    const auto* bars = model().Get<db_rebar_s>(object);
    if (!bars) return SINGLE_BARS;
    if (model::objects::IsMesh(*bars)) return bars->catalogName.empty() ? SINGLE_BARS : CATALOG_MESH;
    constexpr int spiral = 5;  // whose turns are spread
    // Strands count as single however many there are. A spiral is spread even though it is one
    // bar, and the bars are not made for it, since its form already decides.
    const bool isSpread = bars->kind != REBAR_STRAND && (bars->form == spiral || model::objects::MakeBars(*bars).longitudinal.size() > 1);
    return isSpread ? SPREAD_BARS : SINGLE_BARS;
}

struct Subject_s {  // what the usual words depend on
    bool isStud = false, isInInches = false, isCambered = false, isTwisted = false;
    bool isNamedByNumber = false;  // #4, not 12 mm
    Bars_e bars = SINGLE_BARS;
};

// The object's own size goes before the option: a bar of size #4 is named by number in a metric
// model too, and one of size 12 is not in an imperial one. With 0 no record is found, so the
// option decides and the bars are single.
Subject_s subjectOf(int object) {  // 0: any
    const bool isImperial = boolOption("QZ_IMPERIAL");
    const auto* bolts = model().Get<db_bolt_s>(object);
    const auto* bars = model().Get<db_rebar_s>(object);
    const auto* part = model().Get<db_part_s>(object);
    return {.isStud = isStud(object),
            .isInInches = bolts ? !model::objects::InchSizeOf(bolts->size).empty() : isImperial,
            .isCambered = part && !camberOf(object, {}).empty(),
            .isTwisted = part && part->warping1 != part->warping2,
            .isNamedByNumber = bars ? bars->size.starts_with('#') : isImperial,
            .bars = barsOf(object)};
}

// When the settings have none
std::string contentOf(int kind, bool ofObject, bool ofHoles, const Subject_s& subject, const drFont_s& font) {
    drMarkElement_s e;
    // Only what the font really sets is taken over; an empty name, colour 0 or height 0 leaves the
    // element's initial value.
    if (!font.FontName.empty()) e.font = font.FontName;
    if (font.text_colour > 0) e.colour = font.text_colour;
    if (font.height > 0) e.height = font.height;
    std::vector<drMarkElement_s> elements;
    // The same e serves for all elements, so they share one look. followSubjects relies on this
    // when it reads the font from the first element alone. Here kind 1 carries fixed text and kind
    // 16 a name.
    const auto add = [&](int code, const char* name, const char* text = "") {
        e.kind = code;
        e.name = name;
        e.text = text;
        elements.push_back(e);
    };
    // The numbers are those that markKindOf answers: 1 for bolts, 2 for joints, 4 for
    // reinforcement, 7 for surfacing. Parts have 0 and end in the default case.
    switch (kind) {
        case 1:
            // Studs leave the case here, so their words have the length and never the holes, not
            // even in the view of an object.
            if (!ofHoles && subject.isStud) {
                add(16, "BOLT_NUMBER");
                add(1, "", (' ' + callbacks().GetLabelString("albl_studs") + " Ø").c_str());
                add(16, "BOLT_DIAMETER");
                add(1, "", "x");
                add(16, "LENGTH");
                break;
            }
            // Four bolts of 20 with the usual prefix read 4M20. In the view of an object a comma
            // and the holes follow; a mark for holes alone has nothing but the holes.
            if (!ofHoles) {
                add(16, "BOLT_NUMBER");
                add(1, "", subject.isInInches ? "Ø" : option("QZ_BOLT_MARK_DIAMETER_PREFIX", "M").c_str());  // 6 3/4" would be one figure
                add(16, "BOLT_DIAMETER");
            }
            if (!ofHoles && ofObject) add(1, "", ", ");
            if (ofHoles || ofObject) add(16, "HOLES_IN_VIEW");
            break;
        case 2: add(16, "CONNECTION_CODE"); break;
        case 4:
            add(16, "NUMBER");
            if (subject.bars == CATALOG_MESH) {
                add(1, "", " ");
                add(16, "CATALOG_NAME");
            } else {
                // The size of a bar named by number brings its own sign, so it needs a dash and no
                // diameter sign: 21-#4, but 21 Ø12.
                add(1, "", subject.isNamedByNumber ? "-" : " Ø");  // 21-#4
                add(16, "SIZE");
            }
            add(1, "", " ");
            add(16, "REBAR_POS");
            if (subject.bars == SPREAD_BARS) {
                add(1, "", subject.isNamedByNumber ? beforeDistanceInInches : beforeDistance);
                add(16, usualDistance);
            }
            add(16, "LAYER_OF_BARS");
            break;
        case 7: add(16, "SURFACING_NAME"); break;
        default:
            if (ofObject) {
                add(23, "PART_POS");
                add(1, "", " ");
                add(16, "PROFILE");
            } else {
                add(22, "ASSEMBLY_POS");  // what is written on the piece that the site gets
            }
            // Camber and twist are told in views of the object only; an arrangement shows no more
            // than the assembly position.
            if (ofObject && subject.isCambered) {
                // the view shows it straight
                add(1, "", (", " + callbacks().GetLabelString("albl_camber") + ' ').c_str());
                add(27, "");
            }
            if (ofObject && subject.isTwisted) {
                add(1, "", (", " + callbacks().GetLabelString("albl_Twist") + ' ').c_str());
                add(16, "TWIST");
                add(1, "", "°");
            }
    }
    return all().BuildMarkContent(elements);
}

// What was added to the usual words tells of groups; a single bar has no distance.
std::string withoutDistance(const std::string& content) {
    std::vector<drMarkElement_s> elements;
    all().ParseMarkContent(content, 1, elements);
    const auto distance = std::ranges::find(elements, usualDistance, &drMarkElement_s::name);
    // The distance goes only together with the words before it. Standing first, or behind other
    // words, it was placed there by someone, and the content is answered unchanged. The test for
    // the first place must come before std::prev.
    if (distance == elements.end() || distance == elements.begin() || std::prev(distance)->text != beforeDistance) return content;
    // Of number, Ø, size, space, position, words, distance and layer, this takes out the sixth and
    // the seventh.
    elements.erase(std::prev(distance), std::next(distance));
    return all().BuildMarkContent(elements);
}

// The usual words for such an object, whatever it was like when they were written
bool areUsualWords(const std::string& content, int kind, bool ofObject, bool ofHoles, const drFont_s& font) {
    // One flag can stand for several traits because no kind of mark reads two that share it: bolts
    // read isStud and isInInches, parts isCambered and isTwisted, bars isNamedByNumber. With the
    // three sorts of bars this makes 2 * 2 * 3 = 12 variants. They are built with the present
    // labels and options.
    for (const bool one : {false, true})  // each kind of mark depends on two of these at most
        for (const bool other : {false, true})
            for (const Bars_e bars : {SINGLE_BARS, SPREAD_BARS, CATALOG_MESH}) {
                const Subject_s was{
                    .isStud = one, .isInInches = other, .isCambered = one, .isTwisted = other, .isNamedByNumber = one, .bars = bars};
                if (content == contentOf(kind, ofObject, ofHoles, was, font)) return true;
            }
    return false;
}

}  // namespace

std::string DrawingTexts_i::GetUsualMarkContent(drUsualMark_e mark, bool ofArrangement, const drFont_s& font) {
    // Indexed by the value of mark, so the order must follow that of drUsualMark_e. Bars and
    // meshes share kind 4 and differ by what is put into any.bars.
    constexpr int kinds[] = {0, 1, 2, 4, 4, 7};
    Subject_s any = subjectOf(0);
    // Object 0 would give single bars and thus no distance. The words are offered with it, and
    // contentFor takes it out for an object that is a single bar.
    any.bars = mark == DR_USUAL_MESH_MARK ? CATALOG_MESH : SPREAD_BARS;
    return contentOf(kinds[mark], !ofArrangement, false, any, font);
}

std::string markText(const drMark_s& mark) { return plainText(mark.content, {mark.model, mark.view, 0, {}}); }

drFont_s fontOf(const drMarkSet_s& set) { return {set.FontName, set.text_colour, set.height}; }

int contentFor(const drMarkSet_s& set, const drPart_s& part, int kind, const drView_s& view, bool ofHoles) {
    const Role_e role = part.kind == GR_K_PART && kind != 1 ? roleOf(part, view) : MAIN;  // only parts have others
    constexpr size_t ofMeshes = 3;
    const bool isMesh = part.kind == GR_K_REBAR && all().GetRebarGroupKind(part.model) >= 6;
    // A place without words falls back. With the contents {11, 12, 0, 0} a secondary part of a
    // sub-assembly has none of its own and gets 12, as a secondary part; a main part of a
    // sub-assembly gets 11. With {11, 0, 0, 0} both get 11. Meshes use the fourth place and fall
    // back to the first.
    const int own = set.content[isMesh ? ofMeshes : size_t(role)], asSecondary = role == SECONDARY_BELOW ? set.content[1] : 0,
              content = own           ? own
                        : asSecondary ? asSecondary
                                      : set.content[0];
    if (content && part.kind == GR_K_REBAR && barsOf(part.model) == SINGLE_BARS)
        return all().StoreText(0, withoutDistance(all().GetStoredText(content)));
    // Whichever way is taken, the caller gets a text of the store that it has to keep in a mark or
    // release, as isWritten does.
    return content ? all().CopyText(content)
                   : all().StoreText(0, contentOf(kind, view.part_id != 0, ofHoles, subjectOf(part.model), fontOf(set)));
}

bool isWritten(const drMark_s& mark, const drMarkSet_s& set, const drView_s& view) {
    const auto* part = state().current->store.Get<drPart_s>(mark.part);
    if (mark.set.follow || !part) return false;
    constexpr int ofBolts = 1;
    // A bolt mark on something that is no bolt group stands for its holes.
    const int usual = contentFor(set, *part, mark.kind, view, mark.kind == ofBolts && part->kind != GR_K_BOLT);
    all().ReleaseText(usual);  // equal ones have the same identifier
    // Words count as written by hand when they are neither what contentFor would give now nor any
    // of the texts in the settings.
    return mark.content != usual && !std::ranges::count(set.content, mark.content);
}

void followSubjects(const drView_s& view) {
    for (const int id : all().GetObjectIds(GR_O_MARK, view.world)) {
        drMark_s mark;
        const auto* part = all().ReadRecord(id, mark) ? state().current->store.Get<drPart_s>(mark.part) : nullptr;
        const std::string content = part ? all().GetStoredText(mark.content) : std::string();
        std::vector<drMarkElement_s> elements;
        // A mark whose part is gone has got empty content above and is passed over here.
        if (!all().ParseMarkContent(content, 1, elements) || elements.empty()) continue;
        const drFont_s font{elements.front().font, elements.front().colour, elements.front().height};
        const bool ofObject = view.part_id != 0, ofHoles = mark.kind == 1 && part->kind != GR_K_BOLT;
        const std::string now = contentOf(mark.kind, ofObject, ofHoles, subjectOf(mark.model), font);
        // A part that has been given a camber still has the words without it. These match the
        // variant that is not cambered and are replaced; words that match no variant stay.
        if (content == now || !areUsualWords(content, mark.kind, ofObject, ofHoles, font)) continue;
        const drMarkSet_s set = markSetFor(view, *part);
        // Where the settings have words in any place, the marks are not brought back to the usual
        // ones.
        if (std::ranges::any_of(set.content, [](int own) { return own != 0; })) continue;
        mark.content = all().StoreText(mark.content, now);
        state().current->store.Update(mark);
    }
}

}  // namespace drawings
