/*
 * Sets up a new model before a test body runs and puts the global plane back afterwards. Derived
 * tests build a record with one of the static helpers, set further fields on it if they need to,
 * and pass it to a command. Points and boxes are given in the current plane, so the same figures
 * hold whichever plane a derived fixture has chosen.
 */
#pragma once

#include <gtest/gtest.h>

#include "components/commands/library_access.h"
#include "components/commands/part_creation.h"
#include "corpa/store/store.h"
#include "geometry/current_system.h"
#include "geometry/vector_math.h"
#include "support/system.h"

// An empty model, and the short ways to what commands are called with.
class CommandModel : public testing::Test {
protected:
    using Box_t = std::array<double, 6>;  // least and greatest x, y, z

    CommandModel() { system.NewModel(); }
    // The current plane is shared state outside the fixture, so one left behind would shift the
    // coordinates of the next test.
    ~CommandModel() override { geometry::SetCurrent({}); }

    // Both axes have length 1, as 4 + 4 + 1 = 9, and are perpendicular, as -4 + 2 + 2 = 0.
    static geoTransformation_t Skew() {  // a kilometre away, and no axis is a global one
        return geometry::CoordinateSystem({1e6, -2e5, 3e4}, Vector_c{2, 2, 1} / 3, Vector_c{-2, 1, 2} / 3);
    }
    static component::ucmd_part_record_t Part(const char* profile, const char* material = "S235JR") {
        component::ucmd_part_record_t record;
        record.Set(record.profile, profile);
        record.Set(record.material, material);
        record.Set(record.name, "PIECE");
        return record;
    }
    static int Beam(const char* profile, const Vector_c& a, const Vector_c& b, const char* material = "S235JR") {
        component::ucmd_part_record_t record = Part(profile, material);
        return ucmd_create_beam(record, a, b, {}, 0);
    }
    static component::ucmd_connection_t Joining(const Ids_t& parts) {
        component::ucmd_connection_t connection;
        connection.Set(connection.count, int(parts.size()));
        for (size_t i = 0; i < parts.size(); ++i) connection.Set(connection.parts[i], parts[i]);
        return connection;
    }
    // The material field carries the bolt standard here, and the corners are the places of the
    // bolts.
    static component::ucmd_part_record_t Bolts(const std::vector<Vector_c>& places) {  // M20: holes of 22, a washer and a nut are usual
        component::ucmd_part_record_t record = Part("", "7990");
        record.Set(record.boltSize, 20);
        record.Set(record.cornerCount, int(places.size()));
        for (size_t i = 0; i < places.size(); ++i) record.Set(record.corner[i], places[i]);
        return record;
    }
    static testing::AssertionResult IsAt(const Vector_c& p, const Vector_c& expected) {
        if (geometry::Distance(p, expected) < 1e-4) return testing::AssertionSuccess();
        return testing::AssertionFailure() << "at " << p.x << ", " << p.y << ", " << p.z;
    }
    static testing::AssertionResult Fills(int id, const Box_t& e) {
        geometry::Extrema_c box;
        if (!models().GetSolidExtrema(id, box)) return testing::AssertionFailure() << "no solid";
        // The least corner is compared first; if it is off, the comparison is repeated so that its
        // own message is returned.
        return IsAt(box.min, {e[0], e[2], e[4]}) ? IsAt(box.max, {e[1], e[3], e[5]}) : IsAt(box.min, {e[0], e[2], e[4]});
    }

    System system;
};
