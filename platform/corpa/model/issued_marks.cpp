/*
 * Remembers which marks have gone out on drawings and NC files, and for which shapes, so that a
 * mark that has come to stand for something else can be found. Marks of NC files lie as lines of
 * text in the model's metadata, those of drawings in an attribute of each drawing; issuedIn joins
 * both into one map. Issued_c uses these notes to answer whether an object or a mark is out.
 * IssuedPieces_c compares the noted pieces with the objects as they are now and keeps what was
 * already told, which lasts beyond the object only after Store.
 */
#include "corpa/model/issued_marks.h"

#include <algorithm>
#include <array>
#include <memory>
#include <optional>
#include <sstream>
#include <string_view>

#include "corpa/model/events.h"
#include "corpa/model/issued_log.h"
#include "corpa/model/model.h"
#include "corpa/model/number_run.h"
#include "corpa/model/numbering.h"
#include "corpa/model/rows.h"
#include "corpa/model/state.h"
#include "corpa/records/assembly.h"
#include "corpa/records/part.h"
#include "corpa/store/journal.h"
#include "fundora/conversion.h"
#include "fundora/text.h"

namespace model {

// Feeds the exact comparer: shapes that differ merely in orientation or in what check4 covers get
// different keys here, whatever the user's own settings let pass as equal.
const numbering::Settings_s& everythingCounts() {
    static const numbering::Settings_s settings = [] {
        numbering::Settings_s all;
        all.beamOrientation = all.columnOrientation = all.check4 = true;
        return all;
    }();
    return settings;
}

namespace {

numbering::Settings_s settingsOf(const Basis_s& basis) {
    numbering::Settings_s settings;
    basis.GiveTolerances(settings);
    settings.checks[0] = basis.bars;
    settings.checks[1] = basis.embeds;
    settings.checks[2] = basis.treatments;
    settings.check4 = basis.welds;
    return settings;
}

}  // namespace

// Assemblies go by the shapes of what they hold: not by its marks, which may be other ones later, or stand for something else.
class IssuedShapes_c {
public:
    // The exact key. An assembly asks for its members through the same function, so shared members
    // are worked out once.
    const std::string& Of(int id) {
        return In(shapes, id, [this](int one) { return shapeKey(exact, one, [this](int member) { return Of(member); }); });
    }

    // What is as good as equal has one mark, and so one shape.
    const std::string& Known(int id) {
        // Gives the key under which the object's number stands in its series, so parts within the
        // tolerances agree here though Of tells them apart.
        return In(known, id, [this](int one) {
            const db_number_s& number = *positionOf(one);
            const SeriesName_s name = seriesOf(one);
            // For these the number proves nothing: assemblies are not looked up in a series, and a
            // number under another prefix or out of date may belong to a former shape. The key is
            // computed instead.
            if (db().Get<db_assembly_s>(one) || number.prefix != name.prefix || !isNumberUpToDate(one))
                return shapeKey(comparer, one, [this](int member) { return Known(member); });
            // The series is read at its first use and turned round, from key to number into number
            // to key. Keys with a blank are passed over: blanks part the fields of a stored line,
            // so such a key could not be read back.
            const auto [keys, isNew] = series.try_emplace(name);
            if (const db_numbering_s* const record = isNew ? findSeries(name) : nullptr)
                for (const auto& [key, value] : record->numbers)
                    if (key.find(' ') == std::string::npos) keys->second[value] = key;
            const auto key = keys->second.find(number.number);
            // A number that the series doesn't list falls back to the computed key.
            return key == keys->second.end() ? shapeKey(comparer, one) : key->second;
        });
    }

private:
    using Shapes_t = std::unordered_map<int, std::string>;
    // Looks in the cache and fills it when needed. Nothing drops an entry when an object changes,
    // so a new IssuedShapes_c is needed after changes to the model.
    template <class Make>
    static const std::string& In(Shapes_t& all, int id, Make make) {
        if (const auto shape = all.find(id); shape != all.end()) return shape->second;
        // Made before the map is written to, because make comes back here for the members.
        // References into an unordered_map outlast its growth, so those handed out earlier stay
        // valid.
        std::string shape = make(id);
        return all[id] = std::move(shape);
    }

    // Must stand before comparer, which is built from it: members are initialised in the order of
    // their declaration.
    const numbering::Settings_s settings = settingsOf(Basis_s::Stored());
    Comparer_c exact{everythingCounts()}, comparer{settings};
    std::map<SeriesName_s, Shapes_t> series;  // by number
    Shapes_t shapes, known;
};

namespace {

// Names under which the texts are stored, in the metadata except for issuedMarks, an attribute of
// the drawings. With another name, what existing models hold would no longer be found.
constexpr const char *ncFilesBlock = "marks_of_nc_files", *issuedMarks = "__issued marks";
constexpr const char *elsewhereBlock = "marks_issued_elsewhere", *toldBlock = "marks_told_as_others";
constexpr const char *sentBlock = "issued_marks_sent", *inPacketBlock = "issued_marks_in_packet";

class IssuedDrawing_c : public store::FieldVisitor_i {  // a record that the drawing library owns
public:
    // Visit hands out fields by mutable reference, so it runs on a clone. A record without an
    // exists field counts as existing, one without an issue field as not issued.
    static bool Is(const store::Record_s& record) {
        IssuedDrawing_c visitor;
        record.Clone()->Visit(visitor);
        return visitor.isIssued && visitor.exists;
    }

private:
    bool BeginStruct(std::string_view) override { return false; }
    void Value(std::string_view name, int32_t& value) override { isIssued |= name == "issue" && value != 0; }
    void Value(std::string_view name, bool& value) override { exists &= name != "exists" || value; }
    bool isIssued = false, exists = true;
};

std::string textIn(const store::Store_c& model, const char* block) {
    const store::Value_t noted = model.Meta(block, std::string());
    const auto* const text = std::get_if<std::string>(&noted);
    return text ? *text : std::string();
}

// An empty text removes the entry, and an unchanged one is not written again.
void setText(const char* block, const std::string& text) {  // what was issued, and told, stays so when the user undoes his work
    if (textIn(db(), block) == text) return;
    const store::UnloggedScope_c apart(db().Journal());
    db().SetMeta(block, text.empty() ? std::nullopt : std::optional<store::Value_t>(text));
}

// A line for each mark: "P/12", and behind a tab the kind of its objects and the piece. Models of before tell only the marks.
std::string textOf(const IssuedPiece_s& piece) {
    // The name comes last since it may hold blanks: "a1 b7 2400.0 IPE200 S235" is shape a1, known
    // shape b7, the length and then the name. Pieces without a name end after the second key.
    return piece.shape + ' ' + piece.known + (piece.name.empty() ? "" : tools::FormatText(" %.1f ", piece.length) + piece.name);
}
std::string lineOf(const IssuedMark_t& mark, const std::string& pieces) {
    return mark.second + '\t' + std::to_string(mark.first) + ' ' + pieces + '\n';
}
std::string textOf(const IssuedPieces_t& pieces) {
    std::string text;
    for (const auto& [mark, its] : pieces)
        for (const IssuedPiece_s& piece : its) text += lineOf(mark, textOf(piece));
    return text;
}

// Splits at the last tab and leaves the stream behind the kind, for take to read on. A line
// without a tab gives the whole line as mark, kind -1 and an exhausted stream.
template <class Take>
void readLines(const std::string& text, Take take) {
    std::istringstream lines(text);
    for (std::string line; std::getline(lines, line);) {
        const size_t tab = line.rfind('\t');
        std::istringstream pieces(tab == std::string::npos ? std::string() : line.substr(tab + 1));
        int kind = -1;
        pieces >> kind;
        take(line.substr(0, tab), kind, pieces);
    }
}
// Needs both keys; length and name may be missing. The name takes the rest of the line, blanks
// included.
bool read(std::istream& in, IssuedPiece_s& piece) {
    if (!(in >> piece.shape >> piece.known)) return false;
    if (in >> piece.length) std::getline(in >> std::ws, piece.name);
    return true;
}
// Lines that tell only a mark have no piece to compare and are passed over.
void addPieces(const std::string& text, IssuedPieces_t& pieces) {
    readLines(text, [&](const std::string& mark, int kind, std::istream& in) {
        if (IssuedPiece_s piece; read(in, piece)) pieces[{kind, mark}].insert(piece);
    });
}

const std::string* marksOnIssued(const store::Object_s& drawing) { return std::get_if<std::string>(drawing.Attribute(issuedMarks)); }

// Drawings are collected apart first, so that the sheets of one assembly add up before they
// replace what the NC files say of it. For other kinds both sources are united.
IssuedPieces_t issuedIn(const store::Store_c& model) {
    IssuedPieces_t issued, drawn;
    addPieces(textIn(model, ncFilesBlock), issued);
    for (const int drawing : model.Ids(DB_DRAWING))
        if (const std::string* const text = marksOnIssued(*model.Find(drawing))) addPieces(*text, drawn);
    for (auto& [mark, pieces] : drawn)
        if (mark.first == ASSEMBLIES)
            issued[mark] = std::move(pieces);  // NC files are of its parts alone: who welds them looks at its sheet
        else
            issued[mark].merge(pieces);
    return issued;
}

IssuedMark_t markOf(int id) { return {numberingKindOf(id), numberedMark(id)}; }
// Gets compared with marks that numberedMark has written, so both must spell them alike: prefix P
// and number 12 give "P/12".
std::string textOf(const db_number_s& number) { return number.prefix + '/' + std::to_string(number.number); }

// What users see of the difference between two pieces. Assemblies go by their parts, which are told with them.
IssuedPiece_s pieceOf(IssuedShapes_c& shapes, int id) {
    IssuedPiece_s piece{shapes.Of(id), shapes.Known(id)};
    const auto* const part = db().Get<db_part_s>(id);
    if (!part) return piece;
    piece.name = part->profile + ' ' + part->material;
    // A tab or line end in a name would break the line format, which splits at both. The unsigned
    // char keeps bytes above 127 from counting as negative and being blanked.
    std::ranges::replace_if(
        piece.name, [](unsigned char letter) { return letter < ' '; }, ' ');
    piece.length = Model_i::Get()->GetLength(id);
    return piece;
}

std::string describe(const IssuedPiece_s& piece) {
    return piece.name.empty() ? std::string() : piece.name + ' ' + conversion::auto_create_value_text(1, piece.length, 0, 0);
}

IssuedPieces_t piecesOf(const Ids_t& objects) {  // as they are now
    IssuedShapes_c shapes;
    IssuedPieces_t pieces;
    for (const int id : objects) {
        const db_number_s* const number = positionOf(id);
        if (!number || !number->number) continue;
        // The first object with a mark speaks for all that carry it, so each set holds one piece.
        // Objects without a position or with number 0 are left out.
        if (std::set<IssuedPiece_s>& its = pieces[markOf(id)]; its.empty()) its.insert(pieceOf(shapes, id));
    }
    return pieces;
}

}  // namespace

std::string textOfIssued(const IssuedPieces_t& pieces) { return textOf(pieces); }
IssuedPieces_t issuedIn(const std::string& text) {
    IssuedPieces_t pieces;
    addPieces(text, pieces);
    return pieces;
}

namespace {

using Lines_t = std::map<IssuedMark_t, std::string>;  // of each mark
Lines_t linesOfNcFiles() {
    Lines_t lines;
    readLines(textIn(db(), ncFilesBlock), [&lines](const std::string& mark, int kind, std::istream& in) {
        IssuedPiece_s piece;
        const bool isKnown = read(in, piece);
        // Lines without a kind are filed under PARTS but keep their bare text, so writing them
        // back changes nothing. Several lines of one mark are strung together.
        lines[{std::max(kind, int(PARTS)), mark}] += isKnown ? lineOf({kind, mark}, textOf(piece)) : mark + '\n';
    });
    return lines;
}

void setNcFiles(const Lines_t& lines) {
    std::string text;
    for (const auto& [mark, line] : lines) text += line;
    setText(ncFilesBlock, text);
}

std::string signedBy(char sign, const std::string& text) {
    std::istringstream lines(text);
    std::string result;
    for (std::string line; std::getline(lines, line);) result += sign + line + '\n';
    return result;
}

}  // namespace

void NoteNcFilesOf(const Ids_t& parts) {
    if (parts.empty()) return;
    Ids_t made = parts;
    // An assembly may come in more than once here; piecesOf still gives one piece for its mark.
    for (const int part : parts) std::ranges::copy(assembliesAbove(part), std::back_inserter(made));
    Lines_t lines = linesOfNcFiles();
    std::string news;
    for (const auto& [mark, pieces] : piecesOf(made)) {
        const std::string line = lineOf(mark, textOf(*pieces.begin()));
        // The new line replaces all former ones of this mark, and only a line that differs from
        // them goes to the log.
        if (std::exchange(lines[mark], line) != line) news += signedBy('+', line);
    }
    // Has to come before the IssuedPieces_c below, which reads the stored lines. Its Store then
    // drops what was told of shapes that are no longer issued.
    setNcFiles(lines);
    logIssued(news);
    IssuedPieces_c(db()).Store();  // who has had new ones made need not be told of the old ones, but of what others have of these
}

// The drawing must exist, as its row is used unchecked. Taking the issue back removes the
// attribute.
void NoteIssued(int drawing, bool isIssued) {
    const std::string* const noted = marksOnIssued(*db().Find(drawing));
    const std::string before = noted ? *noted : std::string(),
                      now = isIssued ? textOf(piecesOf(referencesIn(db(), drawing))) : std::string();
    db().SetAttribute(drawing, issuedMarks, isIssued ? std::optional<store::Value_t>(now) : std::nullopt);
    // Removals go first. The log is read in order, so a line that is in both texts is taken out
    // and put back, and ends up as issued.
    if (now != before) logIssued(signedBy('-', before) + signedBy('+', now));
}

// Replays the log: '+' adds a piece and '-' removes it, so what was issued and withdrawn since the
// last save leaves nothing behind.
void LearnIssuedLater(const std::string& path) {
    IssuedPieces_t later;
    std::istringstream log(issuedLaterThan(path));
    for (std::string line; std::getline(log, line);) {
        IssuedPieces_t pieces;
        addPieces(line.substr(std::min<size_t>(line.size(), 1)), pieces);
        for (const auto& [mark, its] : pieces)
            for (const IssuedPiece_s& piece : its) line[0] == '-' ? void(later[mark].erase(piece)) : void(later[mark].insert(piece));
    }
    if (later.empty()) return;
    const IssuedPieces_t known = issuedIn(db());
    Lines_t lines = linesOfNcFiles();
    // Pieces that the model already knows from NC files or drawings are skipped. The rest is
    // appended to the mark's lines, not put in their place, and those from drawings land here as
    // well.
    for (const auto& [mark, pieces] : later)
        for (const IssuedPiece_s& piece : pieces)
            if (const auto its = known.find(mark); its == known.end() || !its->second.contains(piece))
                lines[mark] += lineOf(mark, textOf(piece));
    setNcFiles(lines);
}

namespace {

std::set<std::string> marksOfNcFiles(const store::Store_c& model) {
    std::set<std::string> marks;
    readLines(textIn(model, ncFilesBlock), [&marks](const std::string& mark, int kind, std::istream&) {
        // Lines without a kind read as -1 and so count with the parts.
        if (kind <= PARTS) marks.insert(mark);
    });
    return marks;
}

}  // namespace

Issued_c::Issued_c(const store::Store_c& model) : model(model), marks(marksOfNcFiles(model)) {
    // These marks include other kinds and what was issued elsewhere; they serve HasMark alone,
    // while Has goes by the narrower sets.
    for (const char* const block : {ncFilesBlock, elsewhereBlock})
        readLines(textIn(model, block), [this](const std::string& mark, int, std::istream&) { marksOfAll.insert(mark); });
    for (const int drawing : model.Ids(DB_DRAWING)) {
        const store::Object_s& row = *model.Find(drawing);
        if (!IssuedDrawing_c::Is(*row.record)) continue;
        const std::string* const text = marksOnIssued(row);
        // A drawing without noted marks can't say which numbers it showed, so for its objects the
        // reference alone counts in Has.
        for (const int shown : referencesOf(*row.record)) (text ? drawn : drawnUnknown).insert(shown);
        if (text) readLines(*text, [this](const std::string& mark, int, std::istream&) { marksDrawn.insert(mark); });
    }
}

// Asks for the number given, which need not be the one the object has now. A part drawn as P/12
// that is asked for as P/13 is not issued by that drawing, unless P/13 is drawn too.
bool Issued_c::Has(int id, const db_number_s& number) const {
    const auto isMade = [&](const db_number_s& of) { return marks.contains(textOf(of)); };
    const auto* const assembly = model.Get<db_assembly_s>(id);  // goes the way of its main part
    const auto* const main = assembly ? model.Get<db_part_s>(assembly->mainObject) : nullptr;
    const bool isDrawn = drawnUnknown.contains(id) || (drawn.contains(id) && marksDrawn.contains(textOf(number)));
    return isDrawn || (model.Get<db_part_s>(id) && isMade(number)) || (main && isMade(main->number));
}

bool Issued_c::HasMark(const db_number_s& number) const {
    const std::string mark = textOf(number);
    return marksDrawn.contains(mark) || marksOfAll.contains(mark);
}

// ---- What others who share the model know of

std::set<IssuedMark_t> IssuedSinceLastPacket() {
    const IssuedPieces_t sent = issuedIn(textIn(db(), sentBlock));
    std::set<IssuedMark_t> marks;
    // One unsent piece is enough to return the mark. The comparison with includes relies on both
    // sets being sorted.
    for (const auto& [mark, pieces] : issuedIn(db()))
        if (const auto known = sent.find(mark); known == sent.end() || !std::ranges::includes(known->second, pieces)) marks.insert(mark);
    return marks;
}

// Sending takes two steps. What is issued between packing and NoteIssuedSent is not in the packed
// text, and so still counts as new for the next packet.
void NoteIssuedInPacket() { setText(inPacketBlock, textOf(issuedIn(db()))); }
void NoteIssuedSent() {
    setText(sentBlock, textIn(db(), inPacketBlock));
    setText(inPacketBlock, {});
}
// With nothing noted as sent, all issued pieces count as new again.
void NoteIssuedLost() { setText(sentBlock, {}); }

// ---- What the workshop would take for something else

IssuedPieces_c::IssuedPieces_c(const store::Store_c& model) : issued(issuedIn(model)), shapes(std::make_shared<IssuedShapes_c>()) {
    addPieces(textIn(model, elsewhereBlock), elsewhere);
    // A line holds the issued shape, then the piece that the mark was last told to mean. "a1 c3
    // d4" reads as: a1 was issued, and c3 with known shape d4 has been told.
    readLines(textIn(model, toldBlock), [this](const std::string& mark, int kind, std::istream& in) {
        std::string before;
        if (IssuedPiece_s now; in >> before && read(in, now)) told[{{kind, mark}, before}] = now;
    });
}

IssuedPieces_t IssuedPieces_c::Untold() const {
    IssuedPieces_t untold = issued;
    for (auto& [mark, pieces] : untold)
        std::erase_if(pieces, [&](const IssuedPiece_s& piece) { return told.contains({mark, piece.shape}); });
    std::erase_if(untold, [](const auto& one) { return one.second.empty(); });
    return untold;
}

// A mark that no object outside outdated carries is left with all its pieces. One that is still
// carried keeps just those pieces that were told as having become something else.
IssuedPieces_t IssuedPieces_c::Left(const std::unordered_set<int>& outdated) const {
    std::set<IssuedMark_t> carried;
    for (const int kind : {PARTS, BARS, ASSEMBLIES})
        for (const int id : issued.empty() ? Ids_t() : objectsOfKind(kind))
            if (!outdated.contains(id)) carried.insert(markOf(id));
    IssuedPieces_t left = issued;
    for (auto& [mark, pieces] : left)
        if (carried.contains(mark)) std::erase_if(pieces, [&](const IssuedPiece_s& piece) { return !told.contains({mark, piece.shape}); });
    std::erase_if(left, [](const auto& one) { return one.second.empty(); });
    return left;
}

void IssuedPieces_c::Learn(const IssuedPieces_t& ofOthers) {
    for (const auto& [mark, pieces] : ofOthers)
        for (const IssuedPiece_s& piece : pieces)
            if (!issued.contains(mark) || !issued[mark].contains(piece)) elsewhere[mark].insert(piece);
}

// Equal in either key is enough. Failing that, a series may have given one number to several
// shapes: if number 12 stands for both the issued key and the present one, the object is still
// that piece. The object must have a position.
bool IssuedPieces_c::Is(int id, const IssuedPiece_s& piece) const {
    if (shapes->Known(id) == piece.known || shapes->Of(id) == piece.shape) return true;
    const db_numbering_s* const series = db().Get<db_assembly_s>(id) ? nullptr : findSeries(seriesOf(id));
    const db_number_s& number = *positionOf(id);  // which has become the one of both shapes
    return series && number.prefix == series->prefix && standsFor(*series, number.number, shapes->Known(id)) &&
           standsFor(*series, number.number, piece.known);
}

// True when the mark is issued, none of its pieces is this object, and this change has not been
// told yet. After telling, it becomes true again only if the object turns into a further shape.
bool IssuedPieces_c::AreOthers(int id) {
    const auto here = issued.find(markOf(id));
    return here != issued.end() && std::ranges::none_of(here->second, [&](const IssuedPiece_s& piece) {
               const auto now = told.find({here->first, piece.shape});
               return Is(id, piece) || (now != told.end() && Is(id, now->second));
           });
}

// Unlike AreOthers, this pays no heed to what was told.
bool IssuedPieces_c::MeantAnother(int id, const IssuedPieces_t& pieces, const IssuedMark_t& mark) const {
    const auto its = pieces.find(mark);
    return its != pieces.end() && std::ranges::none_of(its->second, [&](const IssuedPiece_s& piece) { return Is(id, piece); });
}
bool IssuedPieces_c::MeantAnotherHere(int id) const { return MeantAnother(id, issued, markOf(id)); }
bool IssuedPieces_c::MeantAnotherElsewhere(int id, const db_number_s& number) const {
    return MeantAnother(id, elsewhere, {numberingKindOf(id), textOf(number)});
}

Ids_t IssuedPieces_c::TakeOthers(const Ids_t& objects) {
    std::map<IssuedMark_t, int> carriers;  // one of each mark
    // emplace keeps the first object of each mark, which then stands for the others.
    for (const int id : issued.empty() && elsewhere.empty() ? Ids_t() : objects)
        if (positionOf(id)->number) carriers.emplace(markOf(id), id);
    Ids_t taken;
    for (const auto& [mark, id] : carriers) {
        std::set<IssuedPiece_s> pieces;
        for (const IssuedPieces_t* const those : {&issued, &elsewhere})
            if (const auto its = those->find(mark); its != those->end()) pieces.insert(its->second.begin(), its->second.end());
        for (const IssuedPiece_s& piece : pieces) {
            const auto now = told.find({mark, piece.shape});
            if (Is(id, piece)) {
                // The object is again what was issued, so the note goes and a later change will be
                // told anew.
                if (now != told.end()) told.erase(now);
            } else if (now == told.end() || !Is(id, now->second)) {
                told[{mark, piece.shape}] = {shapes->Of(id), shapes->Known(id)};
                // The pieces of one object come one after another, so a look at the last entry is
                // enough to avoid duplicates.
                if (taken.empty() || taken.back() != id) taken.push_back(id);
            }
        }
    }
    return taken;
}

std::string IssuedPieces_c::TextOf(int id) const {
    const std::string now = describe(pieceOf(*shapes, id));
    std::string before;
    const auto add = [&](const IssuedPieces_t& pieces) {  // one is enough to know the prints by
        const auto its = pieces.find(markOf(id));
        if (its == pieces.end()) return;
        const auto other = std::ranges::find_if(its->second, [&](const IssuedPiece_s& piece) { return !Is(id, piece); });
        const std::string text = other == its->second.end() ? std::string() : describe(*other);
        // Differences that the text doesn't show, or that were already added, are left out, so the
        // result may be the bare mark.
        if (!text.empty() && text != now && text != before) before += (before.empty() ? "" : ", ") + text;
    };
    if (MeantAnotherHere(id)) add(issued);
    // Pieces from elsewhere are also looked at when the own ones gave no text.
    if (before.empty() || MeantAnotherElsewhere(id, *positionOf(id))) add(elsewhere);
    return MarkText(id) + (before.empty() ? std::string() : " (" + before + " ≠ " + now + ')');
}

void IssuedPieces_c::Store() const {
    setText(elsewhereBlock, textOf(elsewhere));
    std::string text;
    for (const auto& [of, now] : told) {
        const auto& [mark, shape] = of;
        const auto isOf = [&](const IssuedPieces_t& pieces) {
            const auto its = pieces.find(mark);
            return its != pieces.end() && std::ranges::count(its->second, shape, &IssuedPiece_s::shape);
        };
        // What was told of a shape that is neither issued here nor known from elsewhere is
        // dropped, which keeps the block from growing. The shape goes before the piece, as the
        // constructor reads it.
        if (isOf(issued) || isOf(elsewhere)) text += lineOf(mark, shape + ' ' + textOf(now));
    }
    setText(toldBlock, text);
}

}  // namespace model
