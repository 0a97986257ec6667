// A component application: a plate, welded to the column, at the end of a beam. docs/programs.md tells how to try it.

#include <algorithm>

#include "component_client/commands.h"
#include "geometry/vector_math.h"

using namespace component;

int main(int, char** words) {
    Application_c application(words[0]);
    Commands_c system(application);
    application.On("jcmd_run_standard_joint", [&](Arguments_c& arguments) {
        const auto joint = arguments.Next<qz_joint_t>(Reference);
        const int column = joint.Get(joint.main), beam = joint.Get(joint.secondaries[0]);
        std::vector<Vector_c> line = system.CenterLine(beam);
        if (line.empty()) return 0;  // what answers 0 has made nothing: the symbol of the component turns red
        const auto [low, high] = system.Extrema(column);
        const auto isNear = [middle = (low + high) / 2](const Vector_c& a, const Vector_c& b) {
            return geometry::Distance(a, middle) < geometry::Distance(b, middle);
        };
        if (isNear(line.back(), line.front())) std::ranges::reverse(line);  // it begins at the column, however the beam was drawn

        const int id = joint.Get(joint.id);  // of the component: it has what the user gave in the dialog, by the names in packer.inp
        const std::string name = system.AttributeText(id, "partname");
        const int thickness = int(system.Attribute(id, "thickness").value_or(10));

        ucmd_part_record_t plate;
        plate.Set(plate.name, name.empty() ? "PACKER" : name);
        plate.Set(plate.profile, "PL" + std::to_string(thickness) + "*300");
        plate.Set(plate.material, system.DefaultMaterial());
        plate.Set(plate.group, "99");
        plate.Set(plate.rotation, 1);  // its 300 mm stand upright
        const Vector_c along = geometry::Normalised(line.back() - line.front());
        const Vector_c middle = line.front() - along * (thickness / 2.0), aside = geometry::Cross({0, 0, 100}, along);
        const int made = system.CreateBeam(plate, middle - aside, middle + aside);
        if (!made) system.Warn("Packer: " + system.WhyNot());

        ucmd_weld_record_t weld;
        weld.Set(weld.seams[0].type, 10);
        weld.Set(weld.seams[0].size, 5.0);
        weld.Set(weld.shop, 1);
        weld.Set(weld.connectAssemblies, 1);  // the plate is delivered with the column
        return int(made && system.CreateWeld(weld, column, made));
    });
    return application.Run();
}
