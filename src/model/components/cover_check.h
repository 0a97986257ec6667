#pragma once

int coverCheckRun();  // do bars lie deep enough in the selected parts? 1: some don't
