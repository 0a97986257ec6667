#pragma once

// From the records that applications send to those of the model library. What is unset counts as 0; a record with a value that is no
// number or with an unknown position code gives none.

#include <cmath>
#include <optional>

#include "component_client/records.h"
#include "corpa/records/connectors.h"
#include "corpa/records/part.h"

template <size_t N>
class ucmdFields_c {  // reads the fields of one record, and remembers whether all were sound
public:
    explicit ucmdFields_c(const component::Record_s<N>& record) : record(record) {}
    explicit operator bool() const { return isSound; }

    std::string operator()(component::Text_t field) const { return record.Get(field); }
    int operator()(component::Int_t field) const { return record.Get(field) == component::UnsetInteger ? 0 : record.Get(field); }
    int operator()(component::Int_t field, int most) { return Sound((*this)(field), (*this)(field) >= 0 && (*this)(field) <= most); }
    double operator()(component::Double_t field) {
        const double value = record.Get(field);
        return value == component::UnsetDouble ? 0 : Sound(value, std::abs(value) < 1e11);
    }
    Vector_c operator()(component::Point_t field) {
        const component::Double_t first{field.offset};
        return {(*this)(first[0]), (*this)(first[1]), (*this)(first[2])};
    }

private:
    template <class T>
    T Sound(T value, bool is) {
        isSound &= is;
        return is ? value : T();
    }

    const component::Record_s<N>& record;
    bool isSound = true;
};

// The position of a part or a bolt group, in the records that are read and sent back changed.
template <class R>
void ucmdPutPlace(const db_place_s& place, R& record) {
    record.Set(R::startOffset, {place.d1[0], place.d1[1], place.d1[2]});
    record.Set(R::endOffset, {place.d2[0], place.d2[1], place.d2[2]});
    record.Set(R::plane, place.plane);
    record.Set(R::planeOffset, place.planeOffset);
    record.Set(R::rotation, place.rotation);
    record.Set(R::rotationOffset, place.rotationOffset);
    record.Set(R::depth, place.depth);
    record.Set(R::depthOffset, place.depthOffset);
}

template <class R>
bool ucmdTakePlace(const R& record, db_place_s& place) {
    ucmdFields_c get(record);
    const Vector_c a = get(R::startOffset), b = get(R::endOffset);
    place = {get(R::plane, 2),       get(R::rotation, 3), get(R::depth, 2), get(R::planeOffset),
             get(R::rotationOffset), get(R::depthOffset), {a.x, a.y, a.z},  {b.x, b.y, b.z}};
    return bool(get);
}

std::optional<db_part_s> ucmd_part_record_to_db(const component::ucmd_part_record_t& record);
std::optional<db_bolt_s> ucmdBoltRecordToDb(const component::ucmd_part_record_t& record);
double ucmdHoleFor(double bolt, double given);  // the usual one when none is given
// Its profile tells its thickness, its finish is its surfacing name and its part prefix its code.
std::optional<db_surface_s> ucmdSurfaceRecordToDb(const component::ucmd_part_record_t& record);

int ucmdRefusePart(const db_part_s&);            // 0, and the reason is told
void ucmd_translate_part_name(db_part_s& part);  // by the message group "part_names", where that has it
