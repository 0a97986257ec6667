#include "view/selection/pick_state.h"

#include <string_view>

#include "fenestra/workareas.h"

static int tolerance = 10;

void selt_set_pick_tolerance(int pixels) { tolerance = pixels < 0 ? tolerance : pixels; }
int selt_get_pick_tolerance() { return tolerance; }

double selt_get_workarea_pixel_size(const char* workarea) {
    constexpr int displayed = 3;
    double area[4];
    int width = 0, height = 0;
    if (daw_getworkareastate(workarea) != displayed || daw_getworkareacoordinates(workarea, area) != FNK_ERROR_OK ||
        daw_getworkareasize(workarea, &width, &height) != FNK_ERROR_OK || width < 1 || height < 1)
        return 0;
    return ((area[2] - area[0]) / width + (area[3] - area[1]) / height) / 2;
}
