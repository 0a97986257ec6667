{
  // What the marks of an erection drawing stand for, and how heavy one of them is for the crane.
  "template": 3.0,
  "kind": "graphic",
  "width": 132,
  "reportHeader": {"height": 8, "elements": [
    {"type": "text", "text": "MARKS", "x": 1, "y": 2, "width": 130, "size": 3.5, "colour": 155}
  ]},
  "pageHeader": {"height": 6, "elements": [
    {"type": "rectangle", "x": 0, "y": 0, "width": 132, "height": 6, "colour": 153},
    {"type": "line", "x": 20, "y": 0, "x2": 20, "y2": 6, "colour": 153},
    {"type": "line", "x": 29, "y": 0, "x2": 29, "y2": 6, "colour": 153},
    {"type": "line", "x": 65, "y": 0, "x2": 65, "y2": 6, "colour": 153},
    {"type": "line", "x": 96, "y": 0, "x2": 96, "y2": 6, "colour": 153},
    {"type": "line", "x": 114, "y": 0, "x2": 114, "y2": 6, "colour": 153},
    {"type": "text", "text": "Mark", "x": 1, "y": 1.75, "width": 18, "size": 2.5, "colour": 155},
    {"type": "text", "text": "No.", "x": 21, "y": 1.75, "width": 7, "size": 2.5, "colour": 155},
    {"type": "text", "text": "Name", "x": 30, "y": 1.75, "width": 34, "size": 2.5, "colour": 155},
    {"type": "text", "text": "Profile", "x": 66, "y": 1.75, "width": 29, "size": 2.5, "colour": 155},
    {"type": "text", "text": "Length", "x": 97, "y": 1.75, "width": 16, "size": 2.5, "colour": 155},
    {"type": "value", "value": "if ADVANCED_OPTION.QZ_IMPERIAL == \"TRUE\" then \"Each lb\" else \"Each kg\"", "x": 115, "y": 1.75, "width": 16, "size": 2.5, "colour": 155}
  ]},
  "rows": [{"content": "ASSEMBLY", "height": 6, "sort": ["ASSEMBLY_POS"], "combine": true, "elements": [
    {"type": "rectangle", "x": 0, "y": 0, "width": 132, "height": 6, "colour": 153},
    {"type": "line", "x": 20, "y": 0, "x2": 20, "y2": 6, "colour": 153},
    {"type": "line", "x": 29, "y": 0, "x2": 29, "y2": 6, "colour": 153},
    {"type": "line", "x": 65, "y": 0, "x2": 65, "y2": 6, "colour": 153},
    {"type": "line", "x": 96, "y": 0, "x2": 96, "y2": 6, "colour": 153},
    {"type": "line", "x": 114, "y": 0, "x2": 114, "y2": 6, "colour": 153},
    {"type": "value", "value": "ASSEMBLY_POS", "x": 1, "y": 1.75, "width": 18, "size": 2.5, "colour": 155},
    {"type": "value", "value": "NUMBER", "x": 21, "y": 1.75, "width": 7, "size": 2.5, "colour": 155, "align": "right"},
    {"type": "value", "value": "MAINPART.NAME", "x": 30, "y": 1.75, "width": 34, "size": 2.5, "colour": 155},
    {"type": "value", "value": "MAINPART.PROFILE", "x": 66, "y": 1.75, "width": 29, "size": 2.5, "colour": 155},
    {"type": "value", "value": "LENGTH", "x": 97, "y": 1.75, "width": 16, "size": 2.5, "colour": 155, "quantity": "Length", "unit": "mm|ft-frac", "decimals": 0, "align": "right"},
    {"type": "value", "value": "WEIGHT", "x": 115, "y": 1.75, "width": 16, "size": 2.5, "colour": 155, "quantity": "Weight", "unit": "kg|lbf", "decimals": 0, "align": "right"}
  ]}, {"content": "CAST_UNIT", "height": 6, "sort": ["CAST_UNIT_POS"], "combine": true, "elements": [
    {"type": "rectangle", "x": 0, "y": 0, "width": 132, "height": 6, "colour": 153},
    {"type": "line", "x": 20, "y": 0, "x2": 20, "y2": 6, "colour": 153},
    {"type": "line", "x": 29, "y": 0, "x2": 29, "y2": 6, "colour": 153},
    {"type": "line", "x": 65, "y": 0, "x2": 65, "y2": 6, "colour": 153},
    {"type": "line", "x": 96, "y": 0, "x2": 96, "y2": 6, "colour": 153},
    {"type": "line", "x": 114, "y": 0, "x2": 114, "y2": 6, "colour": 153},
    {"type": "value", "value": "CAST_UNIT_POS", "x": 1, "y": 1.75, "width": 18, "size": 2.5, "colour": 155},
    {"type": "value", "value": "NUMBER", "x": 21, "y": 1.75, "width": 7, "size": 2.5, "colour": 155, "align": "right"},
    {"type": "value", "value": "MAINPART.NAME", "x": 30, "y": 1.75, "width": 34, "size": 2.5, "colour": 155},
    {"type": "value", "value": "MAINPART.PROFILE", "x": 66, "y": 1.75, "width": 29, "size": 2.5, "colour": 155},
    {"type": "value", "value": "LENGTH", "x": 97, "y": 1.75, "width": 16, "size": 2.5, "colour": 155, "quantity": "Length", "unit": "mm|ft-frac", "decimals": 0, "align": "right"},
    {"type": "value", "value": "WEIGHT", "x": 115, "y": 1.75, "width": 16, "size": 2.5, "colour": 155, "quantity": "Weight", "unit": "kg|lbf", "decimals": 0, "align": "right"}
  ]}]
}
