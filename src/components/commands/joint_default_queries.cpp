#include "components/commands/joint_default_queries.h"

#include <cmath>

#include "components/commands/joint_defaults_file.h"
#include "components/rpc/command.h"

using namespace component;

namespace {

constexpr double tolerance = 0.01;
using ListReader_t = int (*)(std::string_view, JointDefaults_s&);

bool areServed() {
    JointDefaults_s& image = jointDefaults();
    if (!image.isLoaded) image.isLoaded = joint_default_load(image);
    return image.header != 0;
}

// The entries with the keys of the record, in the order of the file.
template <class R>
std::vector<R> entriesFor(const R& record, const std::vector<R>& list, ListReader_t read) {
    const std::string key = record.Get(record.key);
    const auto hasKey = [&](const R& entry) { return entry.Get(entry.key) == key; };
    if (std::ranges::none_of(list, hasKey)) read(key, jointDefaults());
    std::vector<R> entries;
    std::ranges::copy_if(list, std::back_inserter(entries), hasKey);
    if constexpr (requires { R::secondKey; })
        std::erase_if(entries, [&](const R& entry) { return entry.Get(entry.secondKey) != record.Get(record.secondKey); });
    return entries;
}

template <class R>
int copyLastWith(Double_t field, double value, const std::vector<R>& entries, R& record) {
    const auto found = std::find_if(entries.rbegin(), entries.rend(), [&](const R& entry) { return entry.Get(field) == value; });
    if (found != entries.rend()) record = *found;
    return found != entries.rend();
}

template <class R>
int getBoltPart(double selection, R& record, const std::vector<R>& list, ListReader_t read) {
    if (!areServed()) return 0;
    for (const R& entry : entriesFor(record, list, read))
        if (std::abs(entry.Get(entry.selection) - selection) < tolerance) {
            record = entry;
            return 1;
        }
    return 0;
}

template <class R>
int getDimensions(R& record, const R& standard, int (*read)(std::string_view, R&, double)) {
    if (!areServed()) return 0;
    const std::string key = record.Get(record.key);
    if (key == standard.Get(standard.key)) {
        record = standard;
        return 1;
    }
    return read(key, record, jointDefaults().unitFactor);
}

}  // namespace

int joint_default_get_angleclip_boltpart(double selection, qz_angleclip_boltpart_t& record) {
    return getBoltPart(selection, record, jointDefaults().angleClipBoltParts, joint_default_read_angleclip_boltparts);
}

int joint_default_get_diag_boltpart(double selection, qz_brace_boltpart_t& record) {
    return getBoltPart(selection, record, jointDefaults().diagBoltParts, joint_default_read_diag_boltparts);
}

int joint_default_get_gusset_boltpart(double selection, qz_brace_boltpart_t& record) {
    return getBoltPart(selection, record, jointDefaults().gussetBoltParts, joint_default_read_gusset_boltparts);
}

int joint_default_get_endplate_boltpart(double selection, qz_plate_boltpart_t& record) {
    return getBoltPart(selection, record, jointDefaults().endPlateBoltParts, joint_default_read_endplate_boltparts);
}

int joint_default_get_shearplate_boltpart(double selection, qz_plate_boltpart_t& record) {
    return getBoltPart(selection, record, jointDefaults().shearPlateBoltParts, joint_default_read_shearplate_boltparts);
}

int joint_default_get_bolt_by_height(double height, qz_bolt_height_t& record) {
    if (!areServed() || std::isnan(height)) return 0;
    const std::vector<qz_bolt_height_t>& list = jointDefaults().boltHeights;
    if (height < tolerance && !list.empty()) {
        record = list.front();
        if (std::abs(record.Get(record.height) - height) > tolerance) record.Set(record.count, UnsetDouble);
        return 1;
    }
    const std::vector<qz_bolt_height_t> entries = entriesFor(record, list, joint_default_read_bolt_heights);
    if (entries.empty()) return 0;
    double best = 0;
    for (const qz_bolt_height_t& entry : entries)
        if (entry.Get(entry.height) < height) best = std::max(best, entry.Get(entry.height));
    return copyLastWith(record.height, best > 0 ? best : entries.front().Get(record.height), entries, record);
}

int joint_default_get_profile_bolt_dim(double selection, qz_profile_bolt_dim_t& record) {
    if (!areServed()) return 0;
    const auto entries = entriesFor(record, jointDefaults().profileBoltDims, joint_default_read_profile_bolt_dims);
    double best = 0;
    for (const qz_profile_bolt_dim_t& entry : entries)
        if (entry.Get(entry.selection) - tolerance <= selection) best = std::max(best, entry.Get(entry.selection));
    return copyLastWith(record.selection, best, entries, record);
}

int joint_default_get_part_prefix_name(qz_prefix_name_t& record) {
    if (!areServed() || !jointDefaults().usePrefixNames) return 0;
    const std::vector<qz_prefix_name_t> entries = entriesFor(record, jointDefaults().prefixNames, joint_default_read_prefix_names);
    if (!entries.empty()) record = entries.back();
    return !entries.empty();
}

int joint_default_get_diag_dim(qz_diag_dim_t& record) {
    return getDimensions(record, jointDefaults().diagDim, joint_default_read_diag_dim);
}

int joint_default_get_general_dim(qz_general_dim_t& record) {
    return getDimensions(record, jointDefaults().generalDim, joint_default_read_general_dim);
}

int joint_default_get_gusset_dim(qz_gusset_dim_t& record) {
    return getDimensions(record, jointDefaults().gussetDim, joint_default_read_gusset_dim);
}

RPC_COMMAND_AS(ucmd_get_angleclip_def_boltpart, joint_default_get_angleclip_boltpart);
RPC_COMMAND_AS(ucmd_get_diag_def_boltpart, joint_default_get_diag_boltpart);
RPC_COMMAND_AS(ucmd_get_gusset_def_boltpart, joint_default_get_gusset_boltpart);
RPC_COMMAND_AS(ucmd_get_endplate_def_boltpart, joint_default_get_endplate_boltpart);
RPC_COMMAND_AS(ucmd_get_shearplate_def_boltpart, joint_default_get_shearplate_boltpart);
RPC_COMMAND_AS(ucmd_get_def_bolt_by_height, joint_default_get_bolt_by_height);
RPC_COMMAND_AS(ucmd_get_profile_bolt_dim, joint_default_get_profile_bolt_dim);
RPC_COMMAND_AS(ucmd_get_part_prefix_name_def, joint_default_get_part_prefix_name);
RPC_COMMAND_AS(ucmd_get_diag_def_dim, joint_default_get_diag_dim);
RPC_COMMAND_AS(ucmd_get_general_def_dim, joint_default_get_general_dim);
RPC_COMMAND_AS(ucmd_get_gusset_def_dim, joint_default_get_gusset_dim);
