#include "dialogs/views/point_dialogs.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <cstring>
#include <numeric>
#include <string_view>
#include <vector>

#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "base/messages/message_dialogs.h"
#include "base/messages/message_status.h"
#include "base/model_library.h"
#include "corpa/records/crud.h"
#include "dialogs/controls/field_helpers.h"
#include "dialogs/framework/da_dialogs.h"
#include "dialogs/framework/model_values.h"
#include "geometry/current_system.h"

namespace {

void refuse() { msgShowNumbered(msgNotCarriedOut, msgPromptAndBell); }

// --- Distances, angles, a number

constexpr dia_point_input_dialog_t none{"", 1, ""};
dia_point_input_dialog_t distances = none, angles = none, number = none;

DA_RECORD(dia_point_input_dialog_t);
constexpr da_field_t fields[] = {DA_FIELD(dia_point_input_dialog_t, "dia_pi_distances", dia_pi_distances),
                                 DA_FIELD(dia_point_input_dialog_t, "dia_pi_npoints", dia_pi_npoints),
                                 DA_FIELD(dia_point_input_dialog_t, "angle_radio", dia_pi_npoints),
                                 DA_FIELD(dia_point_input_dialog_t, "dia_pi_angles", dia_pi_angles),
                                 {}};
DA_DIALOG(dia_point_dist, fields);
DA_DIALOG(dia_point_angle, fields);
DA_DIALOG(dia_point_number, fields);

struct Dialog_s {
    const char* name;
    dia_point_input_dialog_t* values;
};
constexpr Dialog_s dialogs[] = {{"dia_point_dist", &distances}, {"dia_point_angle", &angles}, {"dia_point_number", &number}};

bool isKnown(int input) { return input >= diaPointDistances && input <= diaPointNumber; }

int show(int input) {
    const auto& [name, values] = dialogs[input - 1];
    kit_dad_displaydialog(name, name, values);
    return 1;
}

bool beginsWithNumber(std::string_view text) {
    text.remove_prefix(std::min(text.find_first_not_of(" \t"), text.size()));
    if (text.starts_with('+')) text.remove_prefix(1);
    double number = 0;
    return std::from_chars(text.data(), text.data() + text.size(), number).ec == std::errc();
}

int accept(const char* dialog, const char* field) { return diaEnableOnCB(dialog, field, (std::string(field) + "_en").c_str()); }

int dia_check_distances(const char* dialog, const char* field) {
    constexpr int putOldValueBack = 8;
    const diaCurrentDialogScope_c scope{dialog};
    if (std::string text; !field || !diaFieldGetString(field, text) || !beginsWithNumber(text)) {
        refuse();
        return putOldValueBack;
    }
    return accept(dialog, field);
}

int dia_check_point_angle_input(const char* dialog, const char* field) {
    int32_t areAngles = 0;
    diaGetFieldValue("angle_radio", &areAngles);
    return areAngles || !field ? dia_check_distances(dialog, field) : accept(dialog, field);
}

// --- A raster of points

struct dia_point_raster_dialog_t {
    char xDistances[82] = "0.0", yDistances[82] = "0.0", zLevels[84] = "0.0";
    double x0 = 0, y0 = 0, z0 = 0;
} raster;

DA_RECORD(dia_point_raster_dialog_t);
constexpr da_field_t rasterFields[] = {DA_FIELD(dia_point_raster_dialog_t, "dia_pr_xdist", xDistances),
                                       DA_FIELD(dia_point_raster_dialog_t, "dia_pr_ydist", yDistances),
                                       DA_FIELD(dia_point_raster_dialog_t, "dia_pr_zcoord", zLevels),
                                       DA_FIELD(dia_point_raster_dialog_t, "dia_pr_x0", x0),
                                       DA_FIELD(dia_point_raster_dialog_t, "dia_pr_y0", y0),
                                       DA_FIELD(dia_point_raster_dialog_t, "dia_pr_z0", z0),
                                       {}};
DA_DIALOG(dia_point_raster1, rasterFields);

struct RasterLists_s {
    std::vector<double> x, y, z;
};

// Lists that can't be read become "0.0", and the user is told of the last one.
bool dia_point_raster_validate(RasterLists_s& lists) {
    diaGetFieldValues();
    const char* error = nullptr;
    const auto read = [&](char* text, std::vector<double>& values, const char* key) {
        if (!models().ParseList(text, values)) {
            std::strcpy(text, "0.0");
            error = key;
        }
    };
    // texts: dialog_err_point_raster_err_xdist dialog_err_point_raster_err_ydist dialog_err_point_raster_err_zdist
    read(raster.xDistances, lists.x, "point_raster_err_xdist");
    read(raster.yDistances, lists.y, "point_raster_err_ydist");
    read(raster.zLevels, lists.z, "point_raster_err_zdist");
    if (!error) return true;
    diaSetFieldValues();
    msgShowMessageDialog("dialog_err", error);
    return false;
}

bool createRaster(RasterLists_s lists) {
    constexpr size_t tooMany = 100;
    constexpr double tooFar = 1e11;
    if (std::max({lists.x.size(), lists.y.size(), lists.z.size()}) >= tooMany) return false;
    for (std::vector<double>* steps : {&lists.x, &lists.y}) std::partial_sum(steps->begin(), steps->end(), steps->begin());
    bool hasAny = false;
    for (const double x : lists.x)
        for (const double y : lists.y)
            for (const double z : lists.z)
                if (const Vector_c p{raster.x0 + x, raster.y0 + y, raster.z0 + z};
                    std::max({std::abs(p.x), std::abs(p.y), std::abs(p.z)}) < tooFar)
                    hasAny |= models().CreatePoint(p) != 0;
    return hasAny;
}

int dia_point_raster_ok_callback() {
    RasterLists_s lists;
    return !dia_point_raster_validate(lists);
}

int dia_point_raster_apply_callback() {
    RasterLists_s lists;
    if (!dia_point_raster_validate(lists)) return 1;
    if (!createRaster(std::move(lists))) {
        refuse();
        return 0;
    }
    models().CommitChanges();
    return 0;
}

// --- Where a point is

struct qz_point_information_t {
    int32_t systemNumber, id;
    double xLocal, yLocal, zLocal, xGlobal, yGlobal, zGlobal;
} information;

DA_RECORD(qz_point_information_t);
constexpr da_field_t informationFields[] = {DA_FIELD(qz_point_information_t, "qz_pinf_sysno", systemNumber),
                                            DA_FIELD(qz_point_information_t, "qz_pinf_id", id),
                                            DA_FIELD(qz_point_information_t, "qz_pinf_xlocal", xLocal),
                                            DA_FIELD(qz_point_information_t, "qz_pinf_ylocal", yLocal),
                                            DA_FIELD(qz_point_information_t, "qz_pinf_zlocal", zLocal),
                                            DA_FIELD(qz_point_information_t, "qz_pinf_xglobal", xGlobal),
                                            DA_FIELD(qz_point_information_t, "qz_pinf_yglobal", yGlobal),
                                            DA_FIELD(qz_point_information_t, "qz_pinf_zglobal", zGlobal),
                                            {}};
DA_DIALOG(point_information, informationFields);

}  // namespace

int diaShowPointDistDialog() { return show(diaPointDistances); }
int diaShowPointAngleDialog() { return show(diaPointAngles); }
int diaShowPointNumberDialog() { return show(diaPointNumber); }

bool dia_get_point_input_values(int input, dia_point_input_dialog_t& values) {
    values = *dialogs[isKnown(input) ? input - 1 : 0].values;
    return isKnown(input);
}

[[maybe_unused]] static const bool areForgotten = diaForgetWithModel([] {  // their distances belong to the model
    for (const char* dialog : {"dia_point_dist", "dia_point_angle", "dia_point_number", "Point raster", "Point information"})
        if (diaIsDialogDisplayed(dialog)) diaDeleteKitDialog(dialog);
    distances = angles = number = none;
    raster = {};
});

int diaShowPointRasterDialog() { return diaShowKitDialog("Point raster", "dia_point_raster1", &raster); }

void diaSetPointFields(const std::array<const char*, 3>& fields, const Vector_c& point) {
    diaFieldSetDouble(fields[0], point.x);
    diaFieldSetDouble(fields[1], point.y);
    diaFieldSetDouble(fields[2], point.z);
}

bool dia_set_point_origin_from_point(const Vector_c& point, const char* dialog) {
    const auto fill = [&](const char* name, const std::array<const char*, 3>& fields) {
        const diaCurrentDialogScope_c displayed{name};
        if (displayed) {
            diaSetPointFields(fields, point);
            diaGetFieldValues();
        }
        return static_cast<bool>(displayed);
    };
    const std::string_view which = dialog ? dialog : "";
    if (which == "POINT_RASTER") return fill("Point raster", {"dia_pr_x0", "dia_pr_y0", "dia_pr_z0"});
    return which == "GRID" && fill("dia_grid_dialog", {"dia_grid_x0", "dia_grid_y0", "dia_grid_z0"});
}

bool dia_display_point_information(int id) {
    db_point_s point;
    point.id = id;
    if (!std::unique_ptr<productmodel::DbStructCrud_i>(productmodel::CrudObject_c::CreateDbStructCrud())->Read(point)) return false;
    const Vector_c &local = point.p, global = geometry::ToGlobal(local);
    information = {models().GetSystemNumber(point), id, local.x, local.y, local.z, global.x, global.y, global.z};
    return diaShowKitDialog("Point information", "point_information", &information);
}

DA_CALLBACK(dia_check_distances);
DA_CALLBACK(dia_check_point_angle_input);
DA_CALLBACK(dia_point_raster_ok_callback);
DA_CALLBACK(dia_point_raster_apply_callback);
