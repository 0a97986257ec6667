#pragma once

bool dia_apply_surface_treatment_to_object(int id);  // the named one of the surface treatment dialog; false when there is none
