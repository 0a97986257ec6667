#pragma once

int od_create_assembly_dialogs();  // for assemblies and cast units
