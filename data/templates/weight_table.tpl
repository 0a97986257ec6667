{
  "template": 3.0,
  "kind": "graphic",
  "width": 132,
  "needsRows": true,
  "rows": [{"content": "CAST_UNIT", "height": 6, "elements": [
    {"type": "rectangle", "x": 0, "y": 0, "width": 132, "height": 6, "colour": 153},
    {"type": "line", "x": 67, "y": 0, "x2": 67, "y2": 6, "colour": 153},
    {"type": "value", "value": "if ADVANCED_OPTION.QZ_IMPERIAL == \"TRUE\" then \"Concrete ft3\" else \"Concrete m3\"", "x": 1, "y": 1.75, "width": 32, "size": 2.5, "colour": 155},
    {"type": "value", "value": "VOLUME_ONLY_CONCRETE_PARTS", "x": 34, "y": 1.75, "width": 32, "size": 2.5, "colour": 155, "quantity": "Volume", "unit": "m3|cu.ft", "decimals": 3, "align": "right"},
    {"type": "value", "value": "if ADVANCED_OPTION.QZ_IMPERIAL == \"TRUE\" then \"Total weight lb\" else \"Total weight kg\"", "x": 68, "y": 1.75, "width": 40, "size": 2.5, "colour": 155},
    {"type": "value", "value": "WEIGHT", "x": 109, "y": 1.75, "width": 22, "size": 2.5, "colour": 155, "quantity": "Weight", "unit": "kg|lbf", "decimals": 0, "align": "right"}
  ]}]
}
