// The DSTV list: a line for each kind of main part (H), of other parts (W) and of bolts (S), and under the latter two how many of them go
// into an assembly (A).

#include <ctime>
#include <map>

#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "fabrication/mis/mis_writers.h"
#include "fabrication/nc/nc_log.h"
#include "fabrication/nc/nc_part.h"
#include "fabrication/nc/nc_profile_names.h"
#include "fundora/text.h"
#include "plana/drawings.h"

namespace {

std::string info(int object, int code) { return drawings::Drawings_i::Get()->GetPartInfoText(object, code); }

class DstvList_c {
public:
    DstvList_c(const MisList_c& list, std::string& file) : list(list), file(file) {
        const std::string wanted = optOptions_c::Get().GetString("QZ_DSTV_LIST_SEPARATOR");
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
    DstvList_c& Next(int fields = 1) {
        file.append(size_t(fields), separator);
        return *this;
    }
    void End() { file += '\n'; }

    void Header() {
        const auto padded = [](int number, int width) { return tools::FormatText("%-*s", width, MisGetProjectText(number).c_str()); };
        const int phase = list.Records().empty() ? 0 : models().GetPhaseOfObject(list.Records()[0].part);
        Text("0").Next().Text("@").End();
        Text("1").Next().Text("01").End();
        Text("2").Next().Text(padded(1, 8)).End();
        Text("3").Next(6).End();
        Text("4").Next().Text(std::to_string(phase)).Next().End();
        Text("5").Next().Text(padded(5, 12)).End();
        const auto [day, month, year] = Today();
        Text("9").Next(3).Text(MisGetProjectText(2)).Next().Text(MisGetProjectText(7) + " " + MisGetProjectText(8)).Next(2);
        Text(MisGetProjectText(5)).Next().Text(tools::FormatText("%02d%02d%04d", day, month, year)).Next(4).End();
    }

    struct Date_s {
        int day, month, year;
    };
    static Date_s Today() {
        const std::time_t now = std::time(nullptr);
        std::tm local{};
        localtime_r(&now, &local);
        return {local.tm_mday, local.tm_mon + 1, local.tm_year + 1900};
    }

    void Part(const MisGroup_t& group) {
        const MisPartRecord& lead = list.Lead(group);
        const int part = lead.part;
        const bool isSection = MisIsSectionProfile(part);
        Text(lead.IsMain() ? "H" : "W").Next().Text(NcProfileText(part)).Next();
        Text(info(part, optOptions_c::Get().GetBool("QZ_DSTV_LIST_NET_LENGTH") ? 23 : 2)).Next();
        Text(isSection ? "" : info(part, 3)).Next().Text(info(part, 4)).Next().Text(std::to_string(group.count)).Next();
        Text(info(part, 5)).Next(3).Text(info(part, 10)).Next(6).Text("S").Next().Text("S").Next();
        Text(info(part, 6)).Next().Text(info(part, 7)).Next();
        Text(isSection ? "10" : NcProfileRecord(part).IsPlate() ? "11" : "").Next(3);
        Text(std::to_string(MisCountPartBolts(part))).Next(3).End();
        if (lead.IsMain()) return;
        int inOne = 0;  // assemblies of one mark are equal
        for (size_t i = group.first; i < group.first + group.count; ++i) inOne += list.Records()[i].main == lead.main;
        Assembly(info(part, 4), inOne, lead.main);
    }

    void Assembly(const std::string& what, int count, int main) {
        Text("A").Next().Text(what).Next().Text(std::to_string(count)).Next().Text(info(main, 4)).Next().End();
    }

    void Bolts() {
        struct Kind_s {
            int bolt = 0;
            std::string number, texts[3];  // size, length, standard
            std::vector<std::pair<const MisPartRecord*, int>> counts;
        };
        std::vector<Kind_s> kinds;
        std::map<std::string, size_t> known;
        int running = 0;
        for (const MisPartRecord& record : list.Records())
            for (const MisBoltEntry& entry : MisCollectPartBolts(record.part)) {
                ++running;
                if (MisIsHolesOnly(entry.bolt)) continue;
                Kind_s kind{entry.bolt,
                            tools::FormatText("%d%05d", entry.isShop ? 5 : 6, running),
                            {info(entry.bolt, 8), info(entry.bolt, 2), info(entry.bolt, 9)},
                            {}};
                const std::string key = kind.number[0] + kind.texts[0] + '\n' + kind.texts[1] + '\n' + kind.texts[2];
                const auto [at, isNew] = known.try_emplace(key, kinds.size());
                if (isNew) kinds.push_back(std::move(kind));
                kinds[at->second].counts.emplace_back(&record, entry.count);
            }
        for (const Kind_s& kind : kinds) {
            Text("S").Next().Text(kind.texts[0]).Next().Text(kind.texts[1]).Next(2).Text(kind.number).Next(5);
            Text(kind.texts[2]).Next(16).End();
            // One line for each assembly mark: how many are in one such assembly. The counts come assembly mark by assembly mark.
            for (size_t i = 0, next = 0; i < kind.counts.size(); i = next) {
                const MisPartRecord& first = *kind.counts[i].first;
                int inOne = 0;
                for (next = i; next < kind.counts.size() && kind.counts[next].first->assembly == first.assembly; ++next)
                    if (kind.counts[next].first->main == first.main) inOne += kind.counts[next].second;
                Assembly(kind.number, inOne, first.main);
            }
        }
    }

    const MisList_c& list;
    std::string& file;
    char separator;
};

}  // namespace

bool MisWriteDstvList(MisList_c& list, std::string& file) {
    DstvList_c(list, file).Write();
    NcLog("  MIS list\n");
    return true;
}
