#include "corpa/model/news.h"

#include <algorithm>
#include <map>
#include <utility>

#include "corpa/model/model.h"
#include "corpa/model/rows.h"
#include "corpa/model/state.h"
#include "corpa/objects/changes.h"
#include "corpa/records/service_records.h"

namespace model {

namespace {

struct Known_s {
    std::shared_ptr<store::Object_s> before;  // null: it is new
    std::string writer;
};
using All_t = std::map<std::string, Known_s>;  // by GUID
All_t& all() { return perModel<All_t>(); }

bool isSeen(const store::Object_s& row) {  // by itself; pieces go with their connection
    const bool isForOthers = row.type == DB_POINT || row.type == DB_ASSEMBLY || row.type == DB_PLANE;
    return !row.father && !isForOthers &&
           (row.type == DB_PHASE || row.type == DB_LOT || row.type == DB_RASTER ||
            (recordOf<db_object_s>(&row) && Model_i::Get()->KindHasPhase(row.type)));
}

std::string nameOf(int id) {
    const store::Object_s* const row = db().Find(id);
    const auto* const lot = recordOf<db_lot_c_tag>(row);
    return lot ? std::to_string(lot->number) : row ? row->guid.Text() : std::string();
}

}  // namespace

void TellNews(Noticed_s noticed, const std::string& writer) {
    for (const store::Guid_s& guid : noticed.made)
        if (const store::Object_s* const row = db().Find(guid); row && isSeen(*row)) all()[guid.Text()] = {nullptr, writer};
    for (store::Object_s& before : noticed.before) {
        const std::string guid = before.guid.Text();
        const auto [known, isNew] = all().try_emplace(guid);
        if (isNew) known->second.before = std::make_shared<store::Object_s>(std::move(before));
        known->second.writer = writer;
    }
}

News_s TakeNews() {
    constexpr size_t most = 1000;
    News_s news;
    std::map<std::string, size_t> places;
    const auto add = [&](Conflict_s one, Conflict_s::What_e what, const std::string& writer, int& count) {
        one.what = what;
        one.writer = writer;
        const auto [place, isNew] = places.try_emplace(one.guid, news.all.size());
        if (!isNew) {
            std::ranges::move(one.fields, std::back_inserter(news.all[place->second].fields));
            return;
        }
        ++count;
        news.all.push_back(std::move(one));
    };
    const All_t noticed = std::exchange(all(), {});
    for (const auto& [guid, known] : noticed) {
        const store::Object_s* const now = db().Find(store::Guid_s::Parse(guid));
        if (now && !known.before)
            news.all.size() < most ? add(LostConflict(Conflict_s::Made, *now), Conflict_s::Made, known.writer, news.made)
                                   : void(++news.made);
    }
    for (const auto& [guid, known] : noticed) {
        const store::Object_s* const now = db().Find(store::Guid_s::Parse(guid));
        if (!known.before || !now || now->father) continue;
        if (news.all.size() >= most) {
            news.changed += isSeen(*now);
            continue;
        }
        const auto isShown = [](const std::string& field) { return !field.starts_with("__"); };
        Conflict_s one = ReplacedConflict(db(), *known.before, nameOf, *now, nameOf, isShown);
        const store::Object_s* const told = db().Find(store::Guid_s::Parse(one.guid));  // the part of a point
        if (told && isSeen(*told) && !one.fields.empty()) add(std::move(one), Conflict_s::Changed, known.writer, news.changed);
    }
    for (const auto& [guid, known] : noticed) {
        if (!known.before || db().Find(store::Guid_s::Parse(guid)) || !isSeen(*known.before)) continue;
        news.all.size() < most ? add(LostConflict(Conflict_s::Deleted, *known.before), Conflict_s::Deleted, known.writer, news.deleted)
                               : void(++news.deleted);
    }
    return news;
}

}  // namespace model
