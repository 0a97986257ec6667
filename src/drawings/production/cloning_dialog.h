#pragma once

int diaShowDrawingCloningDialog();
