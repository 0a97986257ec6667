{
  "template": 3.0,
  "kind": "graphic",
  "width": 117,
  "reportHeader": {"height": 8, "elements": [
    {"type": "text", "text": "BOLTS", "x": 1, "y": 2, "width": 115, "size": 3.5, "colour": 155}
  ]},
  "pageHeader": {"height": 6, "elements": [
    {"type": "rectangle", "x": 0, "y": 0, "width": 117, "height": 6, "colour": 153},
    {"type": "line", "x": 40, "y": 0, "x2": 40, "y2": 6, "colour": 153},
    {"type": "line", "x": 70, "y": 0, "x2": 70, "y2": 6, "colour": 153},
    {"type": "line", "x": 85, "y": 0, "x2": 85, "y2": 6, "colour": 153},
    {"type": "line", "x": 105, "y": 0, "x2": 105, "y2": 6, "colour": 153},
    {"type": "text", "text": "Bolt", "x": 1, "y": 1.75, "width": 38, "size": 2.5, "colour": 155},
    {"type": "text", "text": "Standard", "x": 41, "y": 1.75, "width": 28, "size": 2.5, "colour": 155},
    {"type": "text", "text": "Size", "x": 71, "y": 1.75, "width": 13, "size": 2.5, "colour": 155},
    {"type": "text", "text": "Length", "x": 86, "y": 1.75, "width": 18, "size": 2.5, "colour": 155},
    {"type": "text", "text": "No.", "x": 106, "y": 1.75, "width": 10, "size": 2.5, "colour": 155}
  ]},
  "rows": [{"content": "BOLT", "height": 6, "sort": ["BOLT_STANDARD", "DIAMETER", "LENGTH"], "combine": true, "elements": [
    {"type": "rectangle", "x": 0, "y": 0, "width": 117, "height": 6, "colour": 153},
    {"type": "line", "x": 40, "y": 0, "x2": 40, "y2": 6, "colour": 153},
    {"type": "line", "x": 70, "y": 0, "x2": 70, "y2": 6, "colour": 153},
    {"type": "line", "x": 85, "y": 0, "x2": 85, "y2": 6, "colour": 153},
    {"type": "line", "x": 105, "y": 0, "x2": 105, "y2": 6, "colour": 153},
    {"type": "value", "value": "NAME", "x": 1, "y": 1.75, "width": 38, "size": 2.5, "colour": 155},
    {"type": "value", "value": "BOLT_STANDARD", "x": 41, "y": 1.75, "width": 28, "size": 2.5, "colour": 155},
    {"type": "value", "value": "if ADVANCED_OPTION.QZ_IMPERIAL == \"TRUE\" and DIAMETER == round(DIAMETER) then \"M\" & DIAMETER else DIAMETER", "x": 71, "y": 1.75, "width": 13, "size": 2.5, "colour": 155, "quantity": "Length", "unit": "mm|ft-frac", "decimals": 0, "align": "right"},
    {"type": "value", "value": "LENGTH", "x": 86, "y": 1.75, "width": 18, "size": 2.5, "colour": 155, "quantity": "Length", "unit": "mm|ft-frac", "decimals": 0, "align": "right"},
    {"type": "value", "value": "NUMBER", "x": 106, "y": 1.75, "width": 10, "size": 2.5, "colour": 155, "align": "right"}
  ]}]
}
