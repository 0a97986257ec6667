#include "fabrication/nc/nc_names.h"

#include <algorithm>
#include <set>

#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "corpa/records/crud.h"
#include "fabrication/nc/hard_stamps.h"
#include "fundora/text_order.h"
#include "os/text.h"
#include "plana/drawings.h"

namespace {

bool isMain(int part) { return models().GetMainPart(models().GetAssemblyOf(part)) == part; }

std::string keyOf(const std::string& name) { return os::ToLower(name); }  // machines' file systems ignore the case of letters
std::string baseOf(const std::string& position) {
    std::string name = position;
    for (char& c : name)
        if (c == '.') c = '_';
    return NcSafeName(name);
}

std::string endingOf(std::string stamp) {  // "2-Lot 1" of "\n2\nLot 1"
    std::ranges::replace(stamp, '\n', '-');
    return baseOf(stamp.substr(std::min<size_t>(stamp.size(), 1)));
}

}  // namespace

std::string NcSafeName(std::string name) {
    for (char& c : name)
        if (static_cast<unsigned char>(c) < ' ' || std::string_view("/\\:*?\"<>|").find(c) != std::string_view::npos) c = '_';
    return name;
}

std::string NcPositionText(const ncRunRecord_t& record, int part, bool underlines) {
    drawings::Drawings_i& drawings = *drawings::Drawings_i::Get();
    const std::string own = drawings.GetPositionText(part, 2);
    const bool isSecondary = !isMain(part);
    if (record.hardStampMode == NC_STAMP_NONE || (isSecondary && !optOptions_c::Get().GetBool("QZ_SECONDARY_PART_HARDSTAMP"))) return own;
    switch (record.hardStampMode) {
        case NC_STAMP_ASSEMBLY:
            if (!isSecondary) return drawings.GetPositionText(part, 1);
            [[fallthrough]];
        case NC_STAMP_BOTH: return drawings.GetPositionText(part, 1) + "-" + own;
        case NC_STAMP_PART:
            return underlines && optOptions_c::Get().GetBool("QZ_UNDERLINE_AFTER_POSITION_NUMBER_IN_HARDSTAMP") ? own + "_" : own;
        default: return own;
    }
}

std::string NcRevisionText(int part) {
    drawings::Drawings_i& drawings = *drawings::Drawings_i::Get();
    int drawing = drawings.GetDrawingOfObject(part);
    if (!drawing && isMain(part)) drawing = drawings.GetDrawingOfObject(models().GetAssemblyOf(part));
    const int last = drawing ? models().GetLastRevision(drawing) : 0;
    db_revision_c_tag revision;
    if (!last || !models().GetRevision(drawing, last, revision)) return {};
    return optOptions_c::Get().GetBool("QZ_SHOW_REVISION_MARK_ON_DRAWING_LIST") ? revision.mark : std::to_string(revision.number);
}

std::string ncFileNames_c::StampOf(int part) {
    const std::string variant = record.hardStampMode ? NcStampVariant(part, record.stamp) : "";
    if (variant.empty()) return variant;
    const auto [known, isNew] = stamped.try_emplace((isMain(part) ? "m" : "s") + NcPositionText(record, part));
    if (isNew) known->second = NcIsStamped(part, record.hardStampMode);
    return known->second ? variant : "";
}

void ncFileNames_c::FindEndings() {  // of all parts in the model, so that a name doesn't depend on what is selected
    using Stamps_t = std::set<std::string, tools::NaturalOrder_s>;
    std::map<std::string, std::map<std::string, Stamps_t>> found;  // by the name that they share, and by position
    for (const int id : productmodel::Structural().ObjectIds(DB_PART)) {
        const std::string position = NcPositionText(record, id);
        found[keyOf(baseOf(position))][position].insert(StampOf(id));
    }
    for (const auto& [name, positions] : found) {
        std::set<std::string> taken;
        for (size_t number = 2; number <= positions.size(); ++number) taken.insert("~" + std::to_string(number));
        size_t number = 0;
        for (const auto& [position, stamps] : positions) {
            const std::string own = ++number == 1 ? "" : "~" + std::to_string(number);
            for (const std::string& stamp : stamps) {
                std::string& ending = endings[position + stamp] = own;
                if (stamp == *stamps.begin()) continue;
                for (ending += "~" + endingOf(stamp); !taken.insert(keyOf(ending)).second;) ending += "~";
            }
        }
    }
}

std::string ncFileNames_c::NameOf(int part) {
    if (endings.empty()) FindEndings();
    const std::string position = NcPositionText(record, part);
    std::string name = baseOf(position) + endings[position + StampOf(part)];
    if (record.includeRevision)
        if (const std::string revision = NcRevisionText(part); !revision.empty()) name += "_" + NcSafeName(revision);
    return name + NcSafeName(record.fileExtension);
}
