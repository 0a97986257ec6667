/*
 * Carries settings made on the bars of one piece over to the bars that replace them after a new
 * division. Note copies the bars and their whole while they still exist; SetAgain later finds the
 * new bars on the same piece by their whole, and gives them the settings and the old guid.
 */
#include "corpa/model/bars_of_pieces.h"

#include "corpa/model/state.h"
#include "corpa/objects/changes.h"
#include "corpa/objects/divided_bars.h"
#include "corpa/store/store.h"

namespace model {

namespace {

// Wherever the bars lie, and however long they are.
bool takeSettings(const db_rebar_s& from, const db_rebar_s& unlessAsIn, db_rebar_s& to) {
    // A field is taken only where the piece differed from its whole. If the piece had size 16 and
    // the whole 12, the new bars get 16; if both had 12, the new bars keep what they have, even if
    // that is 20.
    constexpr int byDistance = 3;  // and above; lists of spacings fit one length
    bool isChanged = false;
    const auto take = [&](auto field) {
        if (from.*field == unlessAsIn.*field || to.*field == from.*field) return;
        to.*field = from.*field;
        isChanged = true;
    };
    take(&db_rebar_s::name);
    take(&db_rebar_s::size);
    take(&db_rebar_s::grade);
    take(&db_rebar_s::group);
    take(&db_rebar_s::bendingRadii);
    if (from.spacingType < byDistance) return isChanged;
    take(&db_rebar_s::spacingType);
    take(&db_rebar_s::spacings);
    return isChanged;
}

}  // namespace

void BarsOfPieces_c::Note(int piece, int bars, const store::Record_s* whole) {
    const auto* const hisWhole = dynamic_cast<const db_rebar_s*>(whole);
    const auto* const his = db().Get<db_rebar_s>(bars);
    if (hisWhole && his) all.push_back({piece, hisWhole->id, db().Find(bars)->guid, *his, *hisWhole});
}

void BarsOfPieces_c::SetAgain() const {
    const objects::Quiet_c quiet;  // they lie right already
    for (const auto& [piece, whole, guid, his, hisWhole] : all)
        for (const int bars : db().Referrers(piece, DB_REBAR)) {
            db_rebar_s now = *db().Get<db_rebar_s>(bars);
            // A piece may carry bars of several wholes, so only those divided from the noted one
            // are touched.
            if (bars == whole || objects::WholeOfDivided(bars) != whole) continue;
            if (takeSettings(his, hisWhole, now)) db().Update(now);
            db().SetHeader(bars, {.guid = guid});
        }
}

}  // namespace model
