/*
 * Reads an SDNF file and has parts made from its records. sdnf_import_run loads the text, checks
 * the title, collects the connection codes in a first pass and creates the parts in a second one,
 * ReadPackets. Next supplies the lines, Line checks and parses one of them, and ReadRecords
 * repeats a pair of steps: a Read method fills the one shared record, then a Create method uses
 * it. As that record is reused, what a record doesn't set must be cleared. A failure leaves its
 * reason in why for the final message.
 */
#include <algorithm>
#include <cstdio>
#include <numbers>
#include <set>

#include "base/messages/message_dialogs.h"
#include "base/messages/message_status.h"
#include "base/messages/report_display.h"
#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "base/process/appl_path.h"
#include "exchange/api/outcome.h"
#include "exchange/api/parameters.h"
#include "exchange/api/points.h"
#include "exchange/api/sender.h"
#include "exchange/exchange_formats.h"
#include "exchange/fem/fem_dates.h"
#include "exchange/sdnf/sdnf_file.h"
#include "exchange/sdnf/sdnf_reader.h"
#include "fundora/file.h"
#include "fundora/log.h"
#include "fundora/misc.h"
#include "fundora/process.h"
#include "fundora/text.h"
#include "os/text.h"

using tools::AsciiUpper;

namespace {

// Padded to eight characters each, so that the texts in the log line up.
constexpr char message[] = "Message ", error[] = "Error   ", warning[] = "Warning ";

// Besides opening each run in the log, this text is how logFileName tells an import log from a
// file of the user.
constexpr char firstLine[] = "SDNF Import begin...";

// A name that is given wins. Otherwise the log lies beside the imported file: "plant.dat" gives
// "plant.log", or "plant_import.log" if the former exists with other content. A missing or empty
// file counts as free to use.
std::string logFileName(int macro) {
    const std::string name = qzTextParameter("log_file_name", macro), file = qzTextParameter("file", macro);
    if (!name.empty()) return name;
    // For "jobs.old/plant" the last dot is at 4 and the name starts at 9, so the dot belongs to
    // the folder and nothing is cut off. Without a slash npos + 1 wraps to 0, and the whole text
    // is the name.
    const size_t dot = file.rfind('.'), folder = file.find_last_of("/\\") + 1;  // whose name may have dots, too
    const std::string beside = file.substr(0, dot < folder ? file.npos : dot), usual = beside + ".log";
    const auto isOfUser = [&usual] {
        const std::string text = tools::LoadFile(usual).value_or("");
        return !text.empty() && text.find(firstLine) == text.npos;
    };
    return file.empty() ? "sdnf_import.log" : isOfUser() ? beside + "_import.log" : usual;
}

// Wishing to see the log is enough to have one written, even if none is to be created. Only the
// value 1 starts it afresh, by opening it for writing; with others, Log appends to what is there.
std::string openLog(int macro) {  // empty: none is wanted
    const int shown = qzIntParameter("display_logfile", macro, 0), created = qzIntParameter("create_logfile", macro, 2);
    const std::string name = created == 0 && shown == 0 ? "" : logFileName(macro);
    if (created == 1) tool_open(name, "w");
    return name;
}

void showLog(int macro, const std::string& name) {
    const int way = name.empty() ? 0 : qzIntParameter("display_logfile", macro, 0);
    if (way == 1) qzShowReportInListDialog(name.c_str());
    if (way == 2) tools::OpenDocument(name);
}

bool refuseFile(const SdnfReader_c& reader, const std::string& path, const std::string& why) {
    reader.Log(error, "File '" + path + "' Read Failed");
    return qzFailToRead(path, why);
}

bool loadFile(int macro, const SdnfReader_c& reader, std::string& path, std::string& content) {
    const std::string name = qzTextParameter("file", macro);
    if (name.empty()) {
        reader.Log(error, "File name not defined!");
        return qzFail(qzGiveFileName);
    }
    std::optional<std::string> loaded = qz_open_model_file(name, path);
    if (!loaded) {
        reader.Log(error, "Unable to open file '" + path + "'");
        msgShowTextByMode("info", "unable_to_open_file", path, msgPromptAndBell);
        return false;
    }
    content = std::move(*loaded);
    return true;
}

}  // namespace

int sdnf_import_run(int macro) {
    msgShowByMode("info", "importing_sdnf", msgPrompt);
    const std::string log = openLog(macro);
    SdnfReader_c reader(macro, log);
    reader.Log(message, firstLine);
    std::string path, content;
    if (!loadFile(macro, reader, path, content)) return 0;
    reader.SetContent(content);
    // Both checks are made before any part is created, so a file refused here leaves the model as
    // it was.
    if (!reader.BeginsWithTitle()) return refuseFile(reader, path, "it does not begin with the title of an SDNF file");
    if (!reader.ReadConnections()) return refuseFile(reader, path, reader.Why());

    const qzPlan_c plan(macro);
    // Declared outside the block because the transformation is to hold only while packets are
    // read, whereas the result is needed after it.
    bool isRead = false;
    {
        const geometry::SystemScope global{geoTransformation_t()};
        isRead = reader.ReadPackets();
    }
    if (Progress_c::IsCancelled()) {
        reader.Log(warning, "Cancelled, nothing is imported");
        return 0;
    }
    showLog(macro, log);
    // Two kinds of failure are kept apart: isRead is false if reading had to stop, while failed
    // counts what was skipped in a file that could be read on. Only without either does the import
    // return 1.
    const int failed = reader.Failed();
    if (isRead && !failed) {
        reader.Log(message, "All parts transfered successfully");
        logText(1, " Database created OK\n");
        msgClearPrompt();
    } else {
        if (failed) reader.Log(warning, std::to_string(failed) + " parts not imported");
        if (failed) logPrintf(1, "Warning: %d parts not transferred\n", failed);
        // With the wrong version chosen, reading trips over some line and why would name just that
        // line. The version is the more useful reason, so it goes first.
        const std::string why = reader.HasVersion() ? reader.Why() : "the other SDNF version must be chosen for it";
        // Three outcomes: the file was read to its end but parts are missing; reading stopped
        // after some parts were made, which stay in the model; or it stopped before the first one.
        if (isRead)
            qzFail(qzPartsLeftOut);
        else if (reader.Made())
            msgShowTextByMode("info", "imported_up_to", why, msgPromptAndBell);
        else
            qzFailToRead(path, why);
    }
    // Without any part made the unit had no effect, so there is nothing to warn of.
    if (const std::string& unit = reader.UnknownUnit(); !unit.empty() && reader.Made()) {
        reader.Log(warning, "Unknown unit of length " + unit + ", taken as millimetres");
        logPrintf(1, "Warning: unknown unit of length %s, taken as millimetres\n", unit.c_str());
        msgShowMessageDialog("dialog_err", "file_with_unknown_unit");
    }
    reader.Log(message, "SDNF Import end");
    return isRead && !failed;
}

// Gives the number of millimetres in one unit, so 2 feet become 609.6. Case and surrounding blanks
// don't matter, and the beginnings of words cover both spellings and plurals. An unknown or empty
// unit gives no value, and the caller decides what to assume.
std::optional<double> sdnf_unit_factor(std::string_view unit) {
    const std::string name = AsciiUpper(tools::Trimmed(unit));
    const auto isOneOf = [&](std::initializer_list<std::string_view> symbols) { return std::ranges::find(symbols, name) != symbols.end(); };
    if (name.starts_with("MILLIMET") || isOneOf({"MM", "MMS"})) return 1;
    if (name.starts_with("CENTIMET") || isOneOf({"CM", "CMS"})) return 10;
    if (name.starts_with("METER") || name.starts_with("METRE") || isOneOf({"M", "MTR"})) return 1000;
    if (name.starts_with("FEET") || name.starts_with("FOOT") || isOneOf({"FT", "'"})) return 304.8;
    if (name.starts_with("INCH") || isOneOf({"IN", "\""})) return 25.4;
    return std::nullopt;
}

// --- Lines

SdnfReader_c::SdnfReader_c(int macro, std::string log)
    : macro(macro),
      logFile(std::move(log)),
      type(qzIntParameter("type", macro, 0)),
      markKind(qzIntParameter("pos_number_type", macro, 0)),
      phaseOffset(qzIntParameter("pdms_phase_offset", macro, 0)),
      isVersion3(qzIntParameter("sdnf_version_number", macro, 0) == 1),
      considersOffsets(qzIntParameter("consider_offsets", macro, 1) != 0),
      includesCuts(qzIntParameter("include_cuts", macro, 1) != 0),
      origin(qzOriginParameter(macro)),
      series(qzTextParameter("prefix_pos1", macro)),
      markAttribute(qz_get_option_string("QZ_SDNF_STORE_PART_POS_TO_UDA")),
      storesNumbers(optOptions_c::Get().GetBool("QZ_SDNF_IMPORT_STORE_MEMBER_NUMBER")),
      swapsNameAndMark(optOptions_c::Get().GetBool("QZ_SDNF_IMPORT_SWAP_NAME_AND_POS")) {
    // The start number is joined to the prefix by a backslash: "P" and 100 give the series P\100.
    // SetMark builds its series in the same form.
    if (const int start = qzIntParameter("startno_pos1", macro, component::UnsetInteger); start != component::UnsetInteger)
        series += "\\" + std::to_string(start);
    LoadTwinProfiles();
    qz_read_conversion_file(macro, sdnfFormat, profiles, "profile");
    qz_read_conversion_file(macro, sdnfFormat, materials, "material");
}

// The file is opened and closed for each line, so the log is complete up to the last message even
// if the import breaks off. If it can't be opened, the message is dropped and the import goes on.
void SdnfReader_c::Log(const char* kind, const std::string& text) const {
    if (logFile.empty()) return;
    if (const ToolFilePtr file = tool_open(logFile, "a"))
        tool_fprintf(file.get(), "%s %s %s: %s\n", fem_date_text().c_str(), fem_time_text().c_str(), kind, text.c_str());
}

void SdnfReader_c::LoadTwinProfiles() {
    std::string name = qzTextParameter("twinprof_conv_file", macro);
    if (name.empty()) name = applJoinPath(qz_get_option_string("QZ_PROFDB"), "double_parts.cnv");
    for (const std::string& text : tool_read_lines(name)) {
        FieldReader_c fields(text);
        std::string prefix;
        double gap = 0;
        // Each line gives a profile prefix and the gap between the two profiles. Lines lacking
        // either are skipped, and of two lines with the same prefix the first one counts.
        if (fields.Word(prefix) && fields.Read(gap)) twins.try_emplace(prefix, gap);
    }
}

// Moves to the next line that matters and tells its kind, skipping blank lines and comments. The
// word "packet" must stand at the very start of a line, in any case. Meeting it changes the member
// packet at once, even if the caller was only looking ahead.
SdnfReader_c::Line_e SdnfReader_c::Next() {
    const auto isComment = [&] { return line.starts_with('#') && !AsciiUpper(line.substr(0, 5)).starts_with("#!EXT"); };
    // A line that was pushed back is still in line, so reading is skipped once and the line is
    // classified again.
    if (!std::exchange(isPushedBack, false)) do {
            if (!lines.Next(line)) {
                line = {};
                return End;
            }
        } while (line.find_first_not_of(' ') == line.npos || isComment());
    if (line.starts_with('#')) return Extension;
    if (AsciiUpper(line.substr(0, 6)) != "PACKET") return Data;
    FieldReader_c fields(line);
    std::string word;
    fields.Word(word);
    fields.Word(packet);
    return Packet;
}

// Looks ahead without using up the line: the following call of Next returns it again. At the end
// of the text there is nothing to push back.
bool SdnfReader_c::GoesOn() {
    const Line_e kind = Next();
    isPushedBack = kind != End;
    return kind == Data;
}

// Fetches one line and hands its fields to parse. If the text ends or a new packet begins where
// data is due, or if parse refuses the line, it returns false and leaves the reason in why, so
// callers can chain several calls with && and stop at the first failure.
template <class Parse>
bool SdnfReader_c::Line(Parse&& parse) {
    const Line_e kind = Next();
    if (kind == End) why = "it ends within packet " + packet;
    if (kind == Packet) why = "packet " + packet + " begins too early";
    if (kind != Data) return kind == Extension;
    FieldReader_c fields(line);
    if (parse(fields)) return true;
    why = "packet " + packet + " has a line that can't be read: " + tools::CutUtf8(line, 80);
    Log(error, "Syntax error on row: " + std::string(line) + "\n");
    return false;
}

bool SdnfReader_c::Zeros(int count) {  // numbers that mean nothing here
    // The values are dropped, but the line must be there and hold that many numbers. This keeps
    // the reader in step with the lines of a record; additional numbers are ignored.
    return Line([count](FieldReader_c& fields) {
        double unused = 0;
        for (int i = 0; i < count; ++i)
            if (!fields.Read(unused)) return false;
        return true;
    });
}

// Starts again from the top of the content. The number is compared as text, so "Packet 0" is not
// accepted.
bool SdnfReader_c::BeginsWithTitle() {
    lines = TextLines_c(content, content.npos);  // comments may be long
    return Next() == Packet && packet == "00";
}

bool SdnfReader_c::HasVersion() const {  // the title of version 3 has one line more
    // Works on a copy, so that counting the lines doesn't move this reader.
    SdnfReader_c title = *this;
    if (!title.BeginsWithTitle()) return true;
    int count = 0;
    while (title.Next() == Data) ++count;
    // Only the exact length of the other version counts as a mismatch: 8 lines when version 3 is
    // chosen, 9 when it isn't. Any other length proves nothing and gives true.
    return count != (isVersion3 ? 8 : 9);
}

// A pass of its own over the whole text, because packet 40 may stand behind the members.
// ReadPackets sets lines to the beginning again.
bool SdnfReader_c::ReadConnections() {
    lines = TextLines_c(content, content.npos);
    for (Line_e kind = Next(); kind != End; kind = Next())
        if (kind == Packet && packet == "40" && !ReadConnectionPacket()) return false;
    return true;
}

bool SdnfReader_c::ReadConnectionPacket() {
    int count = 0;
    if (!Line([&](FieldReader_c& fields) { return fields.Read(count); })) return false;
    // Reads at least as many records as announced and goes on while data lines follow. A bad line
    // among the announced ones fails the packet; behind them it merely ends it.
    for (int i = 0; i < count || GoesOn(); ++i) {
        const bool isRead = Line([&](FieldReader_c& fields) {
            int connection = 0, member = 0, end = 0;
            std::string code;
            if (!fields.Read(connection, member, end)) return false;
            fields.Text(code);
            // End 1 goes to the first map and end 2 to the second, by member number. If a member's
            // end occurs twice, the first code stays. Another end number is only logged, so the
            // file remains readable.
            if (end == 1 || end == 2)
                connectionCodes[end - 1].try_emplace(member, AsciiUpper(code).substr(0, 51));
            else
                logPrintf(1, "Undefined Connection End number (%d) in SDNF file\n", end);
            return true;
        });
        if (!isRead) return i >= count;
    }
    return true;
}

namespace {

std::vector<std::string> packetsOfTable(std::string_view content) {  // those that its comments announce: "#60 14"
    std::vector<std::string> packets;
    TextLines_c lines(content);
    bool isInTable = false;
    // Looks only at the comments at the top: the first line without # ends the search, as does the
    // end of the table.
    for (std::string_view line; lines.Next(line) && line.starts_with('#') && !line.starts_with("#ENDTABLE");) {
        FieldReader_c fields(line.substr(1));
        int packet = 0, count = 0;
        // "#60 14" yields "60", while "#20 0" is passed over because an empty packet may be
        // absent. The line that starts the table sets isInTable only after this test, so it is
        // never taken for an entry.
        if (isInTable && fields.Read(packet, count) && count > 0) packets.push_back(std::to_string(packet));
        isInTable |= line.starts_with("#STARTTABLE");
    }
    return packets;
}

}  // namespace

// Goes through the packets in the order of the file. Those with other numbers are skipped line by
// line, and the first that can't be read ends the loop without fetching another line.
bool SdnfReader_c::ReadPackets() {
    lines = TextLines_c(content, content.npos);
    int members = 0, arcs = 0, plateCount = 0, holes = 0;
    bool isRead = true;
    constexpr int most = 4;  // titles may be longer elsewhere
    int lost = 0;
    std::set<std::string> found;
    for (Line_e kind = Next(); isRead && kind != End; kind = isRead ? Next() : End) {
        // These are lines that ReadTitle left over. Up to four are tolerated; the fifth is logged
        // and counted as one failure, and because of the == those after it are not counted again.
        if (kind == Data && packet == "00" && ++lost == most + 1) {
            Log(error, "These lines belong to no packet: " + std::string(line) + " ...");
            ++failed;
        }
        if (kind != Packet) continue;
        const std::string number = packet;  // the reader may look at the next one already
        found.insert(number);
        if (number == "00") isRead = ReadTitle();
        if (number == "10") isRead = ReadMembers(false, members);
        if (number == "60") isRead = ReadMembers(true, arcs);
        if (number == "20") isRead = ReadPlates(plateCount);
        if (number == "22") isRead = ReadHoles(holes);
    }
    FitEnds();
    // A packet that was announced with records but never came makes the file incomplete, even if
    // all else was read. After an earlier failure the check is skipped, so that its reason is
    // kept.
    for (const std::string& number : packetsOfTable(content)) {
        if (!isRead || found.contains(number)) continue;
        why = "packet " + number + " is missing";
        isRead = false;
    }
    for (const auto& [count, what] : {std::pair(members, "beams"), {plateCount, "plates"}, {holes, "holes"}, {arcs, "arcs"}}) {
        Log(message, std::to_string(count) + " " + what + " succesfully imported");
        logPrintf(1, " %d %s succesfully imported \n", count, what);
    }
    return isRead;
}

bool SdnfReader_c::ReadTitle() {
    std::string word;
    const auto oneWord = [&](FieldReader_c& fields) { return fields.Word(word); };
    int number = 0;
    // The content of the version line doesn't matter, but it has to be consumed, or all the lines
    // after it would be taken for their neighbours.
    if (isVersion3 && !Line([](FieldReader_c&) { return true; })) return false;
    std::string sender;  // the firm, its client, the structure and the project
    for (int i = 0; i < 4; ++i) {
        if (!Line(oneWord)) return false;
        sender += word + '\n';
    }
    qzNoteSenderOfHead(sender);
    // Date and time, then revision and issue code, the design code, and a closing number, as
    // SdnfWriter_c::Title writes them.
    return Line([&](FieldReader_c& fields) { return fields.Word(word) && fields.Word(word); }) &&
           Line([&](FieldReader_c& fields) { return fields.Read(number) && fields.Word(word); }) && Line(oneWord) &&
           Line([&](FieldReader_c& fields) { return fields.Read(number); });
}

// --- Records

template <class Read, class Make>
bool SdnfReader_c::ReadRecords(const char* name, int count, int& made, Read&& read, Make&& make) {
    // A failure of read among the announced records is fatal, because the reader no longer knows
    // where the next record begins. A make that returns 0 is not: the record is just left out of
    // made and the next one follows.
    made = 0;
    bool isRead = true;
    const std::string key = std::string("processing_packet_") + name;
    Progress_c progress(qzImporting, std::max(count, 0));
    for (int i = 0, shown = -1; i < count && isRead && progress.Next(); ++i) {
        // The 64-bit sum keeps the multiplication by 100 from overflowing for very large counts.
        // The display is touched only when the percentage rises: with 250 records it shows 0 at
        // the first and 1 at the third.
        if (const int percent = int((i + int64_t(1)) * 100 / count); percent > shown) {
            msgShowByMode("info", key, msgPrompt);
            msgShowPercentCompleted(shown = percent);
        }
        isRead = read();
        if (isRead) made += make() != 0;
    }
    // Heads may announce too few records, so reading goes on while data lines follow, with one
    // warning at the first of them.
    for (int i = std::max(count, 0); isRead && GoesOn() && progress.Next(); ++i) {  // more than its head tells
        if (i == std::max(count, 0)) Log(warning, tools::FormatText("Packet %s has more records than the %d that it tells", name, count));
        if (!read()) {  // the packets behind it may be sound
            // The line at which reading failed may be the head of the next packet. Pushing it back
            // lets ReadPackets find it, and isRead stays true so that the import continues with
            // one failure counted. Only at the end of the text is line empty.
            isPushedBack = !line.empty();
            ++failed;
            break;
        }
        made += make() != 0;
    }
    // The member adds up all packets, whereas the parameter of the same name is the count for this
    // one.
    this->made += made;
    msgShowPercentCompleted(100);
    msgClearStatusPart(2);
    msgResetInfo();
    // A cancelled import counts as not read, which also ends the loop of ReadPackets.
    return isRead && !progress.IsCancelled();
}

bool SdnfReader_c::ReadMembers(bool isCurved, int& made) {
    int count = 0;
    const bool hasHead = Line([&](FieldReader_c& fields) {
        std::string unit;
        fields.Text(unit);
        lengthUnit = UnitFactor(unit);
        // The count may be missing. It is then 0, and all members are read by the second loop of
        // ReadRecords.
        return fields.AtEnd() || fields.Read(count);
    });
    // Only straight members of version 3 set these two. Others would otherwise inherit what an
    // earlier packet left in the shared record.
    std::ranges::fill(record.connections, 0);
    record.fabricatorNote = 0;
    return hasHead && ReadRecords(
                          isCurved ? "60" : "10", count, made, [&] { return ReadMember(isCurved); }, [&] { return CreateMember(); });
}

// With markKind 0 the mark itself becomes the series: "b12" is shown as "b12", has the mark "B12"
// and the series B12\1. With another markKind the series from the parameters is used, or M\1 if
// that is empty.
void SdnfReader_c::SetMark(const std::string& mark) {
    record.displayName = tools::CutUtf8(mark, 27);
    record.mark = os::ToUpper(mark);
    record.series = markKind ? series : tools::CutUtf8(record.mark, 17);
    if (record.series.empty())
        record.series = markKind ? "M\\1" : "";  // without a mark that of loose parts
    else if (!markKind)
        record.series += "\\1";
}

// An unknown unit is remembered for the warning at the end of the import, and its numbers are
// taken as they are.
double SdnfReader_c::UnitFactor(std::string_view unit) {
    const std::optional<double> factor = sdnf_unit_factor(unit);
    if (!factor) unknownUnit = '"' + tools::CutUtf8(unit, 40) + '"';
    return factor.value_or(1);
}

void SdnfReader_c::SetGrade(std::string grade) {
    grade = AsciiUpper(grade);
    qz_convert_name_back(grade, materials);
    record.grade = grade;
}

bool SdnfReader_c::ReadMember(bool isCurved) {
    const double unit = lengthUnit;
    const auto read = [&](FieldReader_c& fields, Vector_c& point) { return fields.Read(point.x, point.y, point.z); };
    record.isArc = isCurved;
    // Each call of Line takes one line, so the order of this chain is the order of lines in the
    // file. It stops at the first that fails.
    const bool isRead = Line([&](FieldReader_c& fields) {
                            std::string type, mark;
                            if (!fields.Read(record.number, record.position, record.status, record.group)) return false;
                            fields.Text(type);
                            fields.Text(mark);
                            // Swapped before anything is cut or put into capitals, so each text is
                            // treated according to its new role.
                            if (swapsNameAndMark) type.swap(mark);
                            record.type = tools::CutUtf8(os::ToUpper(type), 19);
                            SetMark(mark);
                            return fields.AtEnd() || fields.Read(record.revision);
                        }) &&
                        Line([&](FieldReader_c& fields) {
                            std::string section, grade;
                            fields.Text(section);
                            fields.Text(grade);
                            if (!fields.Read(record.rotation, record.mirrorX, record.mirrorY)) return false;
                            section = AsciiUpper(section);
                            // The prefix is what precedes the first digit or blank, "LL" in
                            // "LL100X10". It must be looked up before the conversion below, which
                            // may replace the name.
                            const auto twin = twins.find(section.substr(0, section.find_first_of("0123456789 ")));
                            record.twinGap = twin == twins.end() ? nullptr : &twin->second;
                            qz_convert_name_back(section, profiles);
                            record.section = section;
                            SetGrade(grade);
                            return true;
                        }) &&
                        (!isCurved || Line([&](FieldReader_c& fields) {
                            double first = 0, sweep = 0;
                            if (!read(fields, record.centre) || !fields.Read(first, sweep) || !read(fields, record.arcNormal)) return false;
                            // Scaled first and moved afterwards, so the origin is in millimetres.
                            // The normal is a direction and is neither scaled nor moved. The first
                            // angle of the line is read but not kept.
                            record.centre = record.centre * unit + origin;
                            record.sweep = sweep * std::numbers::pi / 180;
                            return true;
                        })) &&
                        Line([&](FieldReader_c& fields) {
                            if (!read(fields, record.orientation) || !read(fields, record.start) || !read(fields, record.end)) return false;
                            if (!fields.Read(record.startSetback, record.endSetback)) return false;
                            record.start = record.start * unit + origin;
                            record.end = record.end * unit + origin;
                            // Without cuts the setbacks become 0 here, so the rest of the import
                            // needs no test for it. With them, 0.5 feet becomes 152.4.
                            const double setbackUnit = includesCuts ? unit : 0;
                            record.startSetback *= setbackUnit;
                            record.endSetback *= setbackUnit;
                            return true;
                        }) &&
                        Line([&](FieldReader_c& fields) {
                            // The offset in width comes before the one in height.
                            if (!fields.Read(record.offsetZ, record.offsetY)) return false;
                            record.offsetZ *= unit;
                            record.offsetY *= unit;
                            if (!considersOffsets && std::max(record.offsetZ, record.offsetY) > 0.0005)
                                qz_joint_message(100150, msgPromptAndBell);
                            return true;
                        }) &&
                        Line([&](FieldReader_c& fields) {
                            if (!read(fields, record.startOffset) || !read(fields, record.endOffset)) return false;
                            // Offsets are differences between points, so they are scaled but,
                            // unlike the points above, not moved by the origin.
                            record.startOffset = record.startOffset * unit;
                            record.endOffset = record.endOffset * unit;
                            const auto isLong = [](const Vector_c& v) { return std::max({v.x, v.y, v.z}) > 0.0005; };
                            if (!considersOffsets && isLong(record.startOffset)) qz_joint_message(100151, msgPromptAndBell);
                            if (!considersOffsets && isLong(record.endOffset)) qz_joint_message(100152, msgPromptAndBell);
                            return true;
                        }) &&
                        Zeros(12);
    // Before version 3 a record ends here. Version 3 adds four lines: the identifiers, the
    // connection codes, seven numbers without use and the fabricator's note with five more.
    if (!isRead || !isVersion3) return isRead && ReadExtensions();
    return Identifiers() && Line([&](FieldReader_c& fields) {
               int codes[12] = {};
               // The line may hold fewer than twelve codes, but at least one. Curved members have
               // the same line, which must be read to stay in step though its codes aren't kept.
               int count = 0;
               while (count < 12 && fields.Read(codes[count])) ++count;
               if (!isCurved) std::copy_n(codes, count, record.connections);
               return count > 0;
           }) &&
           Zeros(7) && Line([&](FieldReader_c& fields) {
               int note = 0, unused = 0;
               if (!fields.Read(note, unused, unused, unused, unused, unused)) return false;
               if (!isCurved) record.fabricatorNote = note;
               return true;
           }) &&
           ReadExtensions();
}

// Only the first of the nine fields is kept. The others are read to make sure that this is the
// expected line.
bool SdnfReader_c::Identifiers() {
    return Line([this](FieldReader_c& fields) {
        int number = 0;
        std::string text;
        if (!fields.Read(record.identifier) || !fields.Text(text) || !fields.Read(number)) return false;
        for (int i = 0; i < 4; ++i)
            if (!fields.Text(text)) return false;
        return fields.Read(number, number);
    });
}

bool SdnfReader_c::ReadExtensions() {
    // Without this, a record that has no extensions would keep those of the one before it.
    record.extensions.clear();
    for (Line_e kind = Next(); kind != End; kind = Next()) {
        // The first line of another kind belongs to the next record or packet. The assignment
        // pushes it back and is at the same time the result, true.
        if (kind != Extension) return isPushedBack = true;
        FieldReader_c fields(line);
        std::string keyword;
        SdnfExtension_s one;
        // An extension needs a name, a type and some value behind them.
        if (!fields.Word(keyword) || !fields.Word(one.name) || !fields.Word(one.type) || fields.AtEnd()) {
            Log(error, "Syntax error on row: " + std::string(line) + "\n");
            return false;
        }
        one.value = tools::Trimmed(fields.Rest());  // with its blanks
        record.extensions.push_back(one);
    }
    return true;
}

bool SdnfReader_c::ReadPlates(int& made) {
    // Maps the numbers in the file to the parts made from them. The map is emptied for each
    // packet, and of two plates with the same number the first one stays.
    plates.clear();
    int count = 0;
    const bool hasHead = Line([&](FieldReader_c& fields) {
        std::string length, thickness;
        fields.Text(length);
        fields.Text(thickness);
        lengthUnit = UnitFactor(length);
        thicknessUnit = UnitFactor(thickness);
        return fields.Read(count);
    });
    return hasHead && ReadRecords(
                          "20", count, made, [&] { return ReadPlate(); },
                          [&] {
                              const int part = CreatePlate();
                              if (part) plates.emplace(record.number, part);
                              return part;
                          });
}

bool SdnfReader_c::ReadPlate() {
    int count = 0;
    const bool isRead = Line([&](FieldReader_c& fields) {
                            std::string type;
                            if (!fields.Read(record.number, record.position, record.status, record.group)) return false;
                            fields.Text(type);
                            record.type = tools::CutUtf8(os::ToUpper(type), 19);
                            return !isVersion3 || fields.Read(record.revision);
                        }) &&
                        Line([&](FieldReader_c& fields) {
                            std::string mark, grade;
                            fields.Text(mark);
                            fields.Text(grade);
                            if (!fields.Read(record.thickness, count)) return false;
                            // arcFlag has to be known before ReadFaces, which takes from it what
                            // the last field of a vertex means.
                            if (isVersion3 && !fields.Read(record.plateOffset, record.arcFlag)) return false;
                            record.thickness *= thicknessUnit;
                            SetMark(mark);
                            SetGrade(grade);
                            // The type stood on the line before, so the swap can only be done once
                            // both are read. With type "PLATE" and mark "p7" the type becomes "P7"
                            // and the mark "PLATE", while the displayed name stays "p7".
                            if (swapsNameAndMark) {
                                const std::string shown = record.displayName, type = record.type;
                                record.type = tools::CutUtf8(record.mark, 19);
                                SetMark(type);
                                record.displayName = shown;
                            }
                            return true;
                        }) &&
                        ReadFaces(count);
    // Version 3 ends a plate with the identifiers and three lines of numbers; either way
    // extensions may follow.
    if (!isRead || !isVersion3) return isRead && ReadExtensions();
    return Identifiers() && Zeros(3) && Zeros(4) && Zeros(6) && ReadExtensions();
}

// Reads the corners into record.faces. Version 3 lists both faces, one after the other, each with
// count lines; otherwise there is one face, with coordinates alone.
bool SdnfReader_c::ReadFaces(int count) {
    const bool isCircle = isVersion3 && record.arcFlag == 2;
    if (count == -1) count = 1;
    for (auto& face : record.faces) face.clear();
    // The product is formed in 64 bits, as twice the count could overflow an int. With a count of
    // 0 the loop never runs, so the division by count below is never reached.
    for (int i = 0; i < (isVersion3 ? 2 : 1) * int64_t(count); ++i) {
        const bool isRead = Line([&](FieldReader_c& fields) {
            SdnfRecord_s::Vertex_s vertex;
            if (!fields.Read(vertex.p.x, vertex.p.y, vertex.p.z)) return false;
            // For a circle the fourth field is its radius, for other outlines a flag of the
            // corner.
            if (isVersion3 && !(isCircle ? fields.Read(vertex.radius) : fields.Read(vertex.flag))) return false;
            vertex.p = vertex.p * lengthUnit + origin;
            vertex.radius *= lengthUnit;
            record.faces[i / count].push_back(vertex);
            return true;
        });
        if (!isRead) return false;
    }
    return true;
}

// The head is that of a plate packet: two units and a count, which must be there.
bool SdnfReader_c::ReadHoles(int& made) {
    int count = 0;
    const bool hasHead = Line([&](FieldReader_c& fields) {
        std::string length, thickness;
        fields.Text(length);
        fields.Text(thickness);
        lengthUnit = UnitFactor(length);
        thicknessUnit = UnitFactor(thickness);
        return fields.Read(count);
    });
    return hasHead && ReadRecords(
                          "22", count, made, [&] { return ReadHole(); }, [&] { return CreateHole(); });
}

bool SdnfReader_c::ReadHole() {
    int count = 0;
    // The hole's own number comes first, then that of the plate it belongs to. As for plates,
    // arcFlag and count must be read before the corners.
    return Line([&](FieldReader_c& fields) { return fields.Read(record.number, record.plate); }) && Line([&](FieldReader_c& fields) {
               if (!fields.Read(record.arcFlag, record.thickness, count)) return false;
               record.thickness *= thicknessUnit;
               return true;
           }) &&
           ReadFaces(count) && Zeros(4) && Zeros(3);
}
