{
  "template": 3.0,
  "kind": "graphic",
  "width": 180,
  "rows": [{"content": "DRAWING", "height": 36, "elements": [
    {"type": "rectangle", "x": 0, "y": 0, "width": 180, "height": 36, "colour": 153, "lineWidth": 2},
    {"type": "line", "x": 0, "y": 24, "x2": 180, "y2": 24, "colour": 153},
    {"type": "line", "x": 120, "y": 0, "x2": 120, "y2": 36, "colour": 153},
    {"type": "line", "x": 120, "y": 12, "x2": 180, "y2": 12, "colour": 153},
    {"type": "line", "x": 150, "y": 0, "x2": 150, "y2": 24, "colour": 153},
    {"type": "text", "text": "Project", "x": 1, "y": 32.5, "width": 118, "size": 1.8, "colour": 155},
    {"type": "value", "value": "PROJECT.NAME", "x": 2, "y": 26, "width": 116, "size": 4, "colour": 155},
    {"type": "text", "text": "Title", "x": 1, "y": 20.5, "width": 118, "size": 1.8, "colour": 155},
    {"type": "value", "value": "TITLE", "x": 2, "y": 14, "width": 116, "size": 3.5, "colour": 155},
    {"type": "value", "value": "if MAINPART.FINISH == \"\" then \"\" else \"Finish: \" & MAINPART.FINISH", "x": 60, "y": 20, "width": 58, "size": 2.5, "colour": 155, "align": "right"},
    {"type": "value", "value": "TITLE1", "x": 2, "y": 8, "width": 116, "size": 2.5, "colour": 155},
    {"type": "value", "value": "TITLE2 & \"  \" & TITLE3", "x": 2, "y": 2, "width": 116, "size": 2.5, "colour": 155},
    {"type": "text", "text": "Drawing", "x": 121, "y": 32.5, "width": 58, "size": 1.8, "colour": 155},
    {"type": "value", "value": "NAME", "x": 122, "y": 26, "width": 56, "size": 4, "colour": 155},
    {"type": "text", "text": "Scale", "x": 121, "y": 20.5, "width": 28, "size": 1.8, "colour": 155},
    {"type": "value", "value": "if SCALE2 == \"\" then SCALE1 else if ADVANCED_OPTION.QZ_IMPERIAL == \"TRUE\" then \"AS NOTED\" else if SCALE3 == \"\" then SCALE1 & \", \" & SCALE2 else SCALE1 & \", \" & mid(SCALE2, 2) & \", \" & mid(SCALE3, 2)", "x": 122, "y": 14, "width": 26, "size": 2.5, "colour": 155},
    {"type": "text", "text": "Date", "x": 151, "y": 20.5, "width": 28, "size": 1.8, "colour": 155},
    {"type": "value", "value": "DATE_CREATE", "quantity": "Date", "align": "left", "x": 152, "y": 14, "width": 26, "size": 2.5, "colour": 155},
    {"type": "text", "text": "Revision", "x": 121, "y": 8.5, "width": 28, "size": 1.8, "colour": 155},
    {"type": "value", "value": "REVISION.MARK", "x": 122, "y": 2, "width": 26, "size": 3.5, "colour": 155},
    {"type": "text", "text": "Quantity", "x": 151, "y": 8.5, "width": 28, "size": 1.8, "colour": 155},
    {"type": "value", "value": "if MAINPART.PART_POS == \"\" then \"\" else if TYPE == \"W\" then MAINPART.MODEL_TOTAL else ASSEMBLY.MODEL_TOTAL", "align": "left", "x": 152, "y": 2, "width": 26, "size": 3.5, "colour": 155}
  ]}]
}
