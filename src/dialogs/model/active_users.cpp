/*
 * Shows the clients of the multi-user server in a table that is refilled from an idle function,
 * sorts by the chosen column and lets the selected client be disconnected. The kit callbacks near
 * the end don't touch the table: they send command strings through the dialog manager, and the
 * open dialog object acts on them. Sort column and direction are shared variables, because the
 * compare function is handed just the two rows; each new dialog sets them back. A single-user
 * model or a server version below 2 gets a message instead of the dialog.
 */
#include <algorithm>
#include <array>
#include <cstdio>
#include <string>
#include <vector>

#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/messages/message_dialogs.h"
#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "base/process/appl_idlehandler.h"
#include "base/tools/tool_scan.h"
#include "dialogs/controls/field_helpers.h"
#include "dialogs/controls/table_control.h"
#include "dialogs/framework/common_dialog.h"
#include "dialogs/framework/da_dialogs.h"
#include "dialogs/framework/dialog_factories.h"
#include "dialogs/framework/dialog_manager.h"
#include "dialogs/model/model_dialogs.h"
#include "dialogs/questions/question.h"
#include "fundora/date.h"

// Times are held twice: the table's fields show timeTexts, while sorting compares times, so the
// order doesn't depend on how a date is written.
struct dia_active_multiusers_table_t {
    char model[82], user[82];
    int64_t times[4];
    char timeTexts[4][40];
    char editingDrawings[256], editedDrawings[256];
};

namespace {

using Row_t = dia_active_multiusers_table_t;

constexpr char dialogName[] = "diaActiveMultiusers", tableName[] = "tableActiveMultiusers";
// The position in this array is the value of sortColumn. compareRows and rowOf count on it: 2 to 5
// are the four times in this order, the others are texts. Whoever moves a column has to change all
// three places.
constexpr std::array columns = {"colModelName",    "colUserName", "colLoginTime",       "colLastAccessTime",
                                "colLastSaveTime", "colLocked",   "colEditingDrawings", "colEditedDrawings"};
constexpr da_field_t fields[] = {DA_FIELD(Row_t, "colModelName", model),
                                 DA_FIELD(Row_t, "colUserName", user),
                                 DA_FIELD(Row_t, "colLoginTime", timeTexts[0]),
                                 DA_FIELD(Row_t, "colLastAccessTime", timeTexts[1]),
                                 DA_FIELD(Row_t, "colLastSaveTime", timeTexts[2]),
                                 DA_FIELD(Row_t, "colLocked", timeTexts[3]),
                                 DA_FIELD(Row_t, "colEditingDrawings", editingDrawings),
                                 DA_FIELD(Row_t, "colEditedDrawings", editedDrawings),
                                 {}};
DA_RECORD(dia_active_multiusers_table_t);
DA_DIALOG(diaActiveMultiusers, fields);

size_t sortColumn = 0;
bool isDescending = false;

// A missing row comes before a present one in both directions, since this return is reached before
// the sign is turned. Null against a row gives 0 - 1 = -1.
int compareRows(const void* first, const void* second, int, int) {
    if (!first || !second) return (first != nullptr) - (second != nullptr);
    const auto &a = *static_cast<const Row_t*>(first), &b = *static_cast<const Row_t*>(second);
    int order = 0;
    if (sortColumn >= 2 && sortColumn <= 5) {
        // Column 4, the last save, reads times[2]. The two comparisons give -1, 0 or 1 without a
        // subtraction, whose 64-bit result might not fit the int.
        const int64_t x = a.times[sortColumn - 2], y = b.times[sortColumn - 2];
        order = (x > y) - (x < y);
    } else {
        const auto text = [](const Row_t& row) {
            return sortColumn == 0 ? row.model : sortColumn == 1 ? row.user : sortColumn == 6 ? row.editingDrawings : row.editedDrawings;
        };
        order = tool_strcmp_natural(text(a), text(b));
    }
    return isDescending ? -order : order;
}

template <size_t N>
void put(char (&place)[N], const std::string& text) {
    // Longer text is cut to N - 1 characters and still terminated: a model name keeps at most 81.
    std::snprintf(place, N, "%s", text.c_str());
}

Row_t rowOf(const model::ServerClient_s& client) {
    Row_t row{};
    put(row.model, client.model);
    put(row.user, client.user);
    put(row.editingDrawings, client.editingDrawings);
    put(row.editedDrawings, client.editedDrawings);
    const bool isImperial = optOptions_c::Get().GetBool("QZ_IMPERIAL");
    // The order of this list must match columns 2 to 5. A time of 0 leaves its text empty, as the
    // row starts zeroed, but the 0 is stored and so sorts before later times.
    for (int i = 0; const int64_t time : {client.login, client.lastAccess, client.lastSave, client.lock}) {
        row.times[i] = time;
        if (time) put(row.timeTexts[i], tools::get_date_time_string(time, isImperial, isImperial));
        ++i;
    }
    return row;
}

int send(const char* dialog, const char* command) {
    // Whatever the dialog answers is dropped; the kit's callbacks return 0 even when no such
    // dialog is open.
    diaSendCommandToDialog(dialog, command, nullptr);
    return 0;
}

void refreshWhenIdle() { send(dialogName, "COMMAND_ACTIVE_MULTIUSERS_REFRESH"); }

class diaActiveMultiusersDialog_ci : public diaCommonDialog_ci {
public:
    diaActiveMultiusersDialog_ci(const DString_c& name, const DString_c& definition) : diaCommonDialog_ci(name, definition) {
        DisplayDirect();
        // The last dialog's sorting is still in these variables. They are set back before Fill,
        // which already sorts by them.
        sortColumn = 0;
        isDescending = false;
        Fill();
        applAddIdleFunction(300, refreshWhenIdle);
    }
    // Takes back what the constructor registered; otherwise the refresh command would go on being
    // sent after the dialog has ended.
    ~diaActiveMultiusersDialog_ci() override { applRemoveIdleFunction(refreshWhenIdle); }

    bool OnCommand(const DString_c& command) override {
        if (command == "COMMAND_OK" || command == "COMMAND_CANCEL") return diaCloseDialogByName(m_Name);
        if (command == "COMMAND_ACTIVE_MULTIUSERS_REFRESH") return Fill();
        return command == "COMMAND_ACTIVE_MULTIUSERS_KICK" && Kick();
    }
    bool OnCommandValue(const DString_c& command, const DString_c& value) override {
        DString_c column;
        if (command != "COMMAND_ACTIVE_MULTIUSERS_SORT_TABLE" || !diaGetObjectName(column, value.ToInt())) return false;
        const auto found = std::ranges::find(columns, std::string_view(column.String()));
        if (found == columns.end()) return false;
        const size_t number = found - columns.begin();
        // Has to be worked out before sortColumn changes. Choosing column 3 twice gives ascending,
        // then descending, and a third time ascending again; another column starts ascending.
        isDescending = number == sortColumn && !isDescending;
        sortColumn = number;
        return diaTableSortKeepSelection(tableName, compareRows);
    }

private:
    bool Fill() {
        // The client is declared outside the loop because the user found in one round is what the
        // next is asked with. In a single-user model no row is collected and the table ends up
        // empty.
        std::vector<Row_t> rows;
        model::ServerClient_s client;
        while (models().IsMultiUser() && models().GetNextClient(client.user, client)) rows.push_back(rowOf(client));
        diaTableDeleteAllRows(tableName);
        if (!rows.empty()) diaTableInsertRows(tableName, static_cast<int>(rows.size()), nullptr, sizeof(Row_t), rows.data());
        diaTableSortKeepSelection(tableName, compareRows);
        return true;
    }
    bool Kick() {
        // The row stays uninitialized until a selected one is copied into it, so it may be read
        // only after that call has succeeded. Without a selection the command still counts as
        // handled.
        Row_t row;
        int key = FNK_ALL, position = 1;
        if (!diaTableGetSelectedRows(tableName, &key, &position, &row) || !models().IsMultiUser()) return true;
        if (!models().DisconnectClient(row.user, row.model))
            msgShowWarningDialog("insufficient_privileges_for_numbering_settings", "dialog_err", "insufficient_privileges");
        return true;
    }
};

int tell(const char* message) {
    diaQuestion_c question;
    question.SetTitle("albl_Vorsk_Girdex");
    question.SetMessage(message);
    question.SetThirdText("win_message");
    question.SetButton1("albl__OK", 1);
    question.Ask();
    return 0;
}

int diaKickBCB() { return send(dialogName, "COMMAND_ACTIVE_MULTIUSERS_KICK"); }
int diaRefreshBCB(const char* dialog) { return send(dialog, "COMMAND_ACTIVE_MULTIUSERS_REFRESH"); }

int diaSortActiveMultiusersTableSCB(const char* dialog, const char*, int, const int* column) {
    diaDialogManager_c* const manager = diaGetDialogManager();
    // Goes to the manager directly, since diaSendCommandToDialog would send a refused command
    // again without its value, and the column would be lost.
    const bool isTaken = manager && dialog && column &&
                         manager->SendCommandValue(dialog, "COMMAND_ACTIVE_MULTIUSERS_SORT_TABLE", std::to_string(*column).c_str());
    return isTaken ? FNK_ERROR_OK : FNK_ERROR_REFUSED;
}

}  // namespace

int diaDisplayActiveMultiusersDialog() {
    if (!models().IsMultiUser()) return tell("albl_This_is_a_single_user_model");
    if (models().GetServerVersion() < 2) return tell("albl_To_use_this_feature_install_a_new_version_of_VG_server");
    std::string server = models().GetServerName(), title = diaGetLabelText("albl_Active_multiusers_on_server");
    // A name such as "tcpip:alpha,1234" loses its first 6 characters and is shown as "alpha:1234".
    // A title text without "%s" stays without the server's name.
    if (server.starts_with("tcpip:")) server.erase(0, 6);
    std::ranges::replace(server, ',', ':');
    if (const size_t place = title.find("%s"); place != title.npos) title.replace(place, 2, server);
    if (const std::string version = models().GetServerVersionText(); !version.empty()) title += " (v" + version + ")";
    return diaShowDialogByName(dialogName) && diaSetFrameTitle(dialogName, title.c_str());
}

DIA_FACTORY(diaActiveMultiusersDialog_ci);
DA_CALLBACK(diaKickBCB);
DA_CALLBACK(diaRefreshBCB);
DA_CALLBACK(diaSortActiveMultiusersTableSCB);
