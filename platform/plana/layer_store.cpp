// Layers of drawing exports and the rules that fill them: rows of the drawings' database in the model, files *.ldb.

#include <algorithm>
#include <fstream>
#include <nlohmann/json.hpp>

#include "corpa/store/field_names.h"
#include "fundora/file.h"
#include "fundora/json.h"
#include "fundora/log.h"
#include "os/text.h"
#include "plana/layer_records.h"
#include "plana/state.h"

using nlohmann::json;

void drLayer_s::Visit(model::store::FieldVisitor_i& v) { VISIT_FIELDS(v, name, colour, lineType, thickness); }
void drLayerRule_s::Visit(model::store::FieldVisitor_i& v) {
    // The layer is visited as a reference, and DeleteLayer finds its rules through Referrers. The
    // parent is a plain number, so DeleteRule has to search for child rules itself.
    v.Ref("layer", layer);
    VISIT_FIELDS(v, parent, objectType, filter, name);
}

namespace drawings {

namespace {

Store_c& rows() { return model::store::Db(model::store::DB_DRAWINGS); }

// Every object of this class works on the same rows; only the cursors and the mark of the open
// edit are its own.
class LayerStore_c final : public lmgLayerStore_c {
public:
    ~LayerStore_c() override {
        // An edit that is still open is kept, not taken back. The class is named because virtual
        // calls no longer reach derived classes here.
        if (edit) LayerStore_c::EndEdit();
    }

    // Replaces all layers and rules. The file is read completely before the first row is erased,
    // so a missing id or name, or a value of the wrong type, leaves the old rows as they were.
    bool LoadFile(const std::string& path) override {
        std::vector<lmgLayer_t> layers;
        std::vector<lmgLayerRule_t> rules;
        try {
            const json file = tools::ReadJson(path);
            for (const json& j : file.at("layers"))
                layers.push_back({j.at("id"), j.value("colour", 0), j.value("line_type", 0), j.value("thickness", 0.0), j.at("name")});
            for (const json& j : file.at("rules"))
                rules.push_back({j.at("id"),
                                 j.value("parent", -6),
                                 j.value("type", 0),
                                 j.at("layer"),
                                 j.value("filter", std::string()),
                                 j.value("name", std::string()),
                                 {}});
        } catch (const json::exception& error) {
            logPrintf(2, "Error: layers %s: %s\n", path.c_str(), error.what());
            return false;
        }
        // Rules go before the layers they refer to.
        for (const int type : {GR_O_LAYER_RULE, GR_O_LAYER})
            for (const int id : rows().Ids(type)) rows().Erase(id);
        std::map<int, int> made;  // identifiers of the file → of the store
        for (lmgLayer_t& layer : layers) {
            // Insert overwrites the identifier with that of the store, so the file's one is kept
            // first. A layer with an empty or repeated name is refused and gets no entry.
            const int id = layer.LayerId;
            if (Insert(layer)) made[id] = layer.LayerId;
        }
        std::map<int, int> ruleIds;
        for (lmgLayerRule_t& rule : rules) {
            const int id = rule.RuleId;
            // If layer 7 of the file became 42, its rules now point to 42; rules of a refused
            // layer get 0.
            rule.LayerId = made.contains(rule.LayerId) ? made[rule.LayerId] : 0;
            // Only parents inserted already are translated, so a file must list them before their
            // children. Other values, such as the default -6, stay as they are.
            if (ruleIds.contains(rule.ParentId)) rule.ParentId = ruleIds[rule.ParentId];
            if (Insert(rule)) ruleIds[id] = rule.RuleId;
        }
        return true;
    }

    bool SaveFile(const std::string& path) override {
        json layers = json::array(), rules = json::array();
        for (const int id : rows().Ids(GR_O_LAYER)) {
            lmgLayer_t l;
            if (Get(id, l))
                layers.push_back(
                    {{"id", id}, {"name", l.LayerName}, {"colour", l.Colour}, {"line_type", l.LineType}, {"thickness", l.Thickness}});
        }
        for (const int id : rows().Ids(GR_O_LAYER_RULE)) {
            lmgLayerRule_t r;
            if (Get(id, r))
                rules.push_back({{"id", id},
                                 {"parent", r.ParentId},
                                 {"type", r.ObjectType},
                                 {"layer", r.LayerId},
                                 {"filter", r.Filter},
                                 {"name", r.Name}});
        }
        // Bytes that are not UTF-8 are replaced, as dump would otherwise throw.
        return tools::SaveFile(path, json{{"layers", layers}, {"rules", rules}}.dump(1, ' ', false, json::error_handler_t::replace) + '\n');
    }

    // Refuses a name that is empty or taken. On success the caller's layer carries the new
    // identifier.
    bool Insert(lmgLayer_t& layer) override {
        if (!IsFree(layer.LayerName, 0)) return false;
        drLayer_s row;
        Fill(row, layer);
        layer.LayerId = rows().Insert(row);
        return layer.LayerId;
    }
    bool Update(const lmgLayer_t& layer) override {
        const auto* known = rows().Get<drLayer_s>(layer.LayerId);
        if (!known || !IsFree(layer.LayerName, layer.LayerId)) return false;
        // Starts from a copy of the stored row, because Fill does not set the identifier that the
        // store needs to find it again.
        drLayer_s row = *known;
        Fill(row, layer);
        return rows().Update(row);
    }
    bool Get(int id, lmgLayer_t& layer) override {
        const auto* row = rows().Get<drLayer_s>(id);
        if (row) layer = {id, row->colour, row->lineType, row->thickness, row->name};
        return row;
    }
    bool DeleteLayer(int id) override {
        if (!rows().Get<drLayer_s>(id)) return false;
        // DeleteRule takes child rules along, even those that fill other layers. A rule already
        // gone that way is simply refused.
        for (const int rule : rows().Referrers(id, GR_O_LAYER_RULE)) DeleteRule(rule);
        return rows().Erase(id);
    }

    bool Insert(lmgLayerRule_t& rule) override {
        drLayerRule_s row;
        Fill(row, rule);
        rule.RuleId = rows().Insert(row);
        return rule.RuleId;
    }
    bool Update(const lmgLayerRule_t& rule) override {
        const auto* known = rows().Get<drLayerRule_s>(rule.RuleId);
        if (!known) return false;
        drLayerRule_s row = *known;
        Fill(row, rule);
        return rows().Update(row);
    }
    bool Get(int id, lmgLayerRule_t& rule) override {
        const auto* row = rows().Get<drLayerRule_s>(id);
        if (!row) return false;
        const auto* layer = rows().Get<drLayer_s>(row->layer);
        // The layer's name is looked up at each reading and never stored with the rule; it is
        // empty when the layer does not exist.
        rule = {id, row->parent, row->objectType, row->layer, row->filter, row->name, layer ? layer->name : std::string()};
        return true;
    }
    // Deletes the whole subtree, children first. This ends only as long as no rule is its own
    // ancestor.
    bool DeleteRule(int id) override {
        if (!rows().Get<drLayerRule_s>(id)) return false;
        for (const int other : rows().Ids(GR_O_LAYER_RULE))
            if (const auto* rule = rows().Get<drLayerRule_s>(other); rule && rule->parent == id) DeleteRule(other);
        return rows().Erase(id);
    }

    // Keeps the identifiers as they are now: rows inserted later are not seen, rows deleted later
    // are passed over by NextOf. Cursor numbers begin at 1 and are not used again.
    int OpenCursor(int type) override {
        cursors[++lastCursor] = {rows().Ids(type), 0};
        return lastCursor;
    }
    bool Next(int cursor, lmgLayer_t& layer) override { return NextOf(cursor, layer); }
    bool Next(int cursor, lmgLayerRule_t& rule) override { return NextOf(cursor, rule); }
    void CloseCursor(int cursor) override { cursors.erase(cursor); }

    // Edits do not nest; a second one is refused while the first is open. An edit of 0 means none.
    bool BeginEdit() override {
        if (edit) return false;
        edit = rows().Journal().Mark();
        return edit;
    }
    bool CancelEdit() override {
        // The result is taken before EndEdit, which clears the mark that the rollback needs.
        const bool isTakenBack = edit && rows().Journal().RollbackTo(edit);
        EndEdit();
        return isTakenBack;
    }
    // Keeps the changes and gives up the mark. It is cleared at the same time, so a second call
    // returns false.
    bool EndEdit() override { return edit && rows().Journal().Release(std::exchange(edit, 0)); }

private:
    struct Cursor_s {
        std::vector<int> ids;
        size_t next;
    };

    template <class T>
    bool NextOf(int cursor, T& row) {
        const auto found = cursors.find(cursor);
        // The position moves on even when the row cannot be read, so a deleted row cannot hold up
        // the cursor. An unknown cursor gives false, like a finished one.
        while (found != cursors.end() && found->second.next < found->second.ids.size())
            if (Get(found->second.ids[found->second.next++], row)) return true;
        return false;
    }
    // The row's own identifier is excepted, so that Update can keep a name or change only its
    // case; Insert passes 0. "Beam" and "beam" count as the same name.
    static bool IsFree(const std::string& name, int except) {
        return !name.empty() && std::ranges::none_of(rows().Ids(GR_O_LAYER), [&](int id) {
            const auto* layer = rows().Get<drLayer_s>(id);
            return id != except && layer && os::CompareNoCase(layer->name, name) == 0;
        });
    }
    static void Fill(drLayer_s& row, const lmgLayer_t& l) {
        row.name = l.LayerName;
        row.colour = l.Colour;
        row.lineType = l.LineType;
        row.thickness = l.Thickness;
    }
    // The identifier and the layer's name are left out: the first belongs to the store, the second
    // to the layer's row.
    static void Fill(drLayerRule_s& row, const lmgLayerRule_t& r) {
        row.parent = r.ParentId;
        row.objectType = r.ObjectType;
        row.layer = r.LayerId;
        row.filter = r.Filter;
        row.name = r.Name;
    }

    std::map<int, Cursor_s> cursors;
    int lastCursor = 0, edit = 0;
};

}  // namespace

std::unique_ptr<lmgLayerStore_c> DrawingResources_i::CreateLayerStore() { return std::make_unique<LayerStore_c>(); }

}  // namespace drawings
