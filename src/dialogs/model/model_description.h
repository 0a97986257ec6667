#pragma once

bool diaWriteModelDescriptionFile();  // VorskGirdexModel.xml in the open model's folder: what the open dialog tells of it
