// The DSTV list: a line for each kind of assembly, with its main part (H), of other parts (W) and of bolts (S), and under the latter two
// how many of them go into one such assembly (A).

#include <algorithm>
#include <ctime>
#include <map>
#include <ranges>
#include <set>

#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "fabrication/mis/mis_writers.h"
#include "fabrication/nc/nc_log.h"
#include "fabrication/nc/nc_part.h"
#include "fabrication/nc/nc_profile_names.h"
#include "fundora/conversion.h"
#include "fundora/text.h"
#include "plana/drawings.h"

namespace {

std::string info(int object, int code) { return drawings::Drawings_i::Get()->GetPartInfoText(object, code); }

// Writes the list line by line to the end of the caller's string. Text and Next return the object
// so that a line reads as one chain, closed by End. Fields are known by their place alone, so the
// numbers given to Next must keep their sums when a field is added or removed.
class DstvList_c {
public:
    DstvList_c(MisList_c& list, std::string& file) : list(list), file(file) {
        const std::string wanted = optOptions_c::Get().GetString("QZ_DSTV_LIST_SEPARATOR");
        // Only the first character of the option is used; without one it is '#'.
        separator = wanted.empty() ? '#' : wanted[0];
    }

    void Write() {
        Header();
        for (const MisGroup_t& group : list.Groups()) Part(group);
        Bolts();
    }

private:
    DstvList_c& Text(const std::string& text) {
        file += MisField(text, separator);
        return *this;
    }
    // Several separators in a row leave empty fields between them: Next(3) skips two.
    DstvList_c& Next(int fields = 1) {
        file.append(size_t(fields), separator);
        return *this;
    }
    void End() { file += '\n'; }

    void Header() {
        // Fills up with blanks on the right, so "AB" in a width of 8 gets six of them. A longer
        // text isn't cut.
        const auto padded = [](int number, int width) { return tools::FormatText("%-*s", width, MisGetProjectText(number).c_str()); };
        // The first record speaks for the whole list; an empty list gets phase 0.
        const int phase = list.Records().empty() ? 0 : models().GetPhaseOfObject(list.Records()[0].part);
        Text("0").Next().Text("@").End();
        Text("1").Next().Text("01").End();
        Text("2").Next().Text(padded(1, 8)).End();
        Text("3").Next(6).End();
        Text("4").Next().Text(std::to_string(phase)).Next().End();
        Text("5").Next().Text(padded(5, 12)).End();
        const auto [day, month, year] = Today();
        Text("9").Next(3).Text(MisGetProjectText(2)).Next().Text(MisGetProjectText(7) + " " + MisGetProjectText(8)).Next(2);
        // Day, month and year without separators: 5 March 2024 becomes 05032024.
        Text(MisGetProjectText(5)).Next().Text(tools::FormatText("%02d%02d%04d", day, month, year)).Next(4).End();
    }

    struct Date_s {
        int day, month, year;
    };
    static Date_s Today() {
        const std::time_t now = std::time(nullptr);
        std::tm local{};
        localtime_r(&now, &local);
        // The C library counts months from 0 and years from 1900.
        return {local.tm_mday, local.tm_mon + 1, local.tm_year + 1900};
    }

    // Writes one line for a group of equal parts, described by its lead, with the size of the
    // group as the count. Parts that aren't main ones get an A line below.
    void Part(const MisGroup_t& group) {
        const MisPartRecord& lead = list.Lead(group);
        const int part = lead.part;
        const bool isSection = MisIsSectionProfile(part);
        Text(lead.IsMain() ? "H" : "W").Next().Text(NcProfileText(part)).Next();
        // The option decides which of two lengths is asked for; the place in the line stays the
        // same.
        Text(info(part, optOptions_c::Get().GetBool("QZ_DSTV_LIST_NET_LENGTH") ? 23 : 2)).Next();
        Text(isSection ? "" : info(part, 3)).Next().Text(lead.Mark()).Next().Text(std::to_string(group.count)).Next();
        Text(info(part, 5)).Next(3).Text(info(part, 10)).Next(6).Text("S").Next().Text("S").Next();
        Text(info(part, 6)).Next().Text(info(part, 7)).Next();
        Text(isSection ? "10" : NcProfileRecord(part).IsPlate() ? "11" : "").Next(3);
        Text(std::to_string(MisCountPartBolts(part))).Next(3).End();
        // A main part stands for its assembly, so there is no A line to say how many go into it.
        if (lead.IsMain()) return;
        int inOne = 0;  // assemblies of one mark are equal
        // Counts the members of the group that share the lead's main part. Six equal parts spread
        // over three assemblies of one mark give 2 here, while the line above says 6.
        for (size_t i = group.first; i < group.first + group.count; ++i) inOne += list.Records()[i].main == lead.main;
        Assembly(lead.position, inOne, lead.assembly);
    }

    void Assembly(const std::string& what, int count, const std::string& assembly) {
        Text("A").Next().Text(what).Next().Text(std::to_string(count)).Next().Text(assembly).Next().End();
    }

    struct Use_s {  // of bolts, in a part
        // Points into the records of the list, which must therefore stay unchanged while the kinds
        // are in use.
        const MisPartRecord* record;
        int count, running;
    };
    struct Kind_s {
        int bolt;
        bool isShop;
        std::vector<Use_s> uses;  // assembly mark by assembly mark
    };

    // Sorts the bolt groups of all records into kinds. Two groups are of one kind if they agree in
    // shop or site and in the three texts that Bolt writes, so no two kinds give lines that look
    // alike.
    std::vector<Kind_s> BoltKinds() const {
        std::vector<Kind_s> kinds;
        std::map<std::vector<std::string>, size_t> known;
        int running = 0;
        for (const MisPartRecord& record : list.Records())
            for (const MisBoltEntry& entry : MisCollectPartBolts(record.part, true)) {
                // Counted before groups with holes only are passed over, so those use up numbers
                // too and leave gaps in the list.
                ++running;
                if (MisIsHolesOnly(entry.bolt)) continue;
                // The map keeps an index and not a pointer, since kinds may move in memory as it
                // grows. For a new key that index is the place where the next kind will be added.
                const auto [at, isNew] = known.try_emplace(
                    {entry.isShop ? "shop" : "site", info(entry.bolt, 8), info(entry.bolt, 2), info(entry.bolt, 9)}, kinds.size());
                if (isNew) kinds.push_back({entry.bolt, entry.isShop, {}});
                kinds[at->second].uses.push_back({&record, entry.count, running});
            }
        return kinds;
    }

    void Bolts() {
        std::map<std::string, std::set<int>> assemblies;  // by their mark
        // The size of each set is the number of assemblies with that mark, which is compared below
        // with how many of them have the bolts.
        for (const MisPartRecord& record : list.Records()) assemblies[record.assembly].insert(record.main);
        for (const Kind_s& kind : BoltKinds()) {
            std::string number;
            int loose = 0, firstLoose = 0;  // where assemblies of one mark have different neighbours, no number holds for each
            for (size_t i = 0, next = 0; i < kind.uses.size(); i = next) {
                const std::string& mark = kind.uses[i].record->assembly;
                std::map<int, int> counts;  // by main part
                // Adds up the bolts for each assembly and stops at the next mark. Uses of one mark
                // must lie together for this, and they do so only if the records are in that
                // order. At least one use is taken, so counts is never empty.
                for (next = i; next < kind.uses.size() && kind.uses[next].record->assembly == mark; ++next)
                    counts[kind.uses[next].record->main] += kind.uses[next].count;
                const int inOne = counts.begin()->second;
                // A number for one assembly holds only if every assembly of the mark has these
                // bolts, and equally many. With three assemblies, 4, 4 and 4 give an A line with
                // 4. If one has none, or the counts are 4, 4 and 6, all go to the loose ones, here
                // 8 or 14.
                if (counts.size() == assemblies[mark].size() &&
                    std::ranges::count(std::views::values(counts), inOne) == int(counts.size())) {
                    // The S line is written once, ahead of its first A line, and further marks
                    // refer to the same number. Its count stays empty, as the A lines carry it.
                    if (number.empty()) number = Bolt(kind, kind.uses[i].running, "");
                    Assembly(number, inOne, mark);
                    continue;
                }
                // loose is still 0 at the first such use, so the number is taken from there and
                // kept.
                if (!loose) firstLoose = kind.uses[i].running;
                for (const auto& [main, count] : counts) loose += count;
            }
            // Loose bolts of all marks share one further S line with their total and no A line.
            if (loose) Bolt(kind, firstLoose, std::to_string(loose));
            list.hasLooseBolts |= loose > 0;
        }
    }

    std::string Bolt(const Kind_s& kind, int running, const std::string& count) {
        // The first digit tells shop (5) from site (6), and the running number follows in at least
        // five digits: shop group 42 becomes "500042".
        const std::string number = tools::FormatText("%d%05d", kind.isShop ? 5 : 6, running);
        Text("S").Next().Text(info(kind.bolt, 8)).Next().Text(info(kind.bolt, 2)).Next(2).Text(number).Next().Text(count).Next(4);
        Text(info(kind.bolt, 9)).Next(16).End();
        return number;
    }

    MisList_c& list;
    std::string& file;
    char separator;
};

class Millimetres_c {  // which alone the readers of this list know, whatever the user reads
public:
    Millimetres_c() { conversion::set_use_imperial_units(false); }
    // The destructor puts the user's setting back however the scope is left, by an exception too.
    ~Millimetres_c() { conversion::set_use_imperial_units(wasImperial); }
    Millimetres_c(const Millimetres_c&) = delete;
    Millimetres_c& operator=(const Millimetres_c&) = delete;

private:
    // Set before the body of the constructor runs, so it holds the user's setting and not the one
    // that the body makes.
    const bool wasImperial = conversion::get_use_imperial_units();
};

}  // namespace

bool MisWriteDstvList(MisList_c& list, std::string& file) {
    // Has to stand before the writing, since lengths become text there, and needs a name: a
    // temporary would end with its own statement and restore the units too early.
    const Millimetres_c scope;
    DstvList_c(list, file).Write();
    NcLog("  MIS list\n");
    return true;
}
