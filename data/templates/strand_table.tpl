{
  "template": 3.0,
  "kind": "graphic",
  "width": 154,
  "needsRows": true,
  "reportHeader": {"height": 8, "elements": [
    {"type": "text", "text": "STRANDS", "x": 1, "y": 2, "width": 152, "size": 3.5, "colour": 155}
  ]},
  "pageHeader": {"height": 6, "elements": [
    {"type": "rectangle", "x": 0, "y": 0, "width": 154, "height": 6, "colour": 153},
    {"type": "line", "x": 17, "y": 0, "x2": 17, "y2": 6, "colour": 153},
    {"type": "line", "x": 26, "y": 0, "x2": 26, "y2": 6, "colour": 153},
    {"type": "line", "x": 53, "y": 0, "x2": 53, "y2": 6, "colour": 153},
    {"type": "line", "x": 89.5, "y": 0, "x2": 89.5, "y2": 6, "colour": 153},
    {"type": "line", "x": 112, "y": 0, "x2": 112, "y2": 6, "colour": 153},
    {"type": "line", "x": 133, "y": 0, "x2": 133, "y2": 6, "colour": 153},
    {"type": "text", "text": "Mark", "x": 1, "y": 1.75, "width": 15, "size": 2.5, "colour": 155},
    {"type": "text", "text": "No.", "x": 18, "y": 1.75, "width": 7, "size": 2.5, "colour": 155},
    {"type": "value", "value": "if ADVANCED_OPTION.QZ_IMPERIAL == \"TRUE\" then \"Force each kip\" else \"Force each kN\"", "x": 27, "y": 1.75, "width": 25, "size": 2.5, "colour": 155},
    {"type": "text", "text": "Strands in sleeves", "x": 54, "y": 1.75, "width": 35, "size": 2.5, "colour": 155},
    {"type": "text", "text": "From start", "x": 90.5, "y": 1.75, "width": 20.5, "size": 2.5, "colour": 155},
    {"type": "text", "text": "In middle", "x": 113, "y": 1.75, "width": 19, "size": 2.5, "colour": 155},
    {"type": "text", "text": "From end", "x": 134, "y": 1.75, "width": 19, "size": 2.5, "colour": 155}
  ]},
  "rows": [{"content": "STRAND", "height": 6, "sort": ["STRAND_POS"], "combine": true, "elements": [
    {"type": "rectangle", "x": 0, "y": 0, "width": 154, "height": 6, "colour": 153},
    {"type": "line", "x": 17, "y": 0, "x2": 17, "y2": 6, "colour": 153},
    {"type": "line", "x": 26, "y": 0, "x2": 26, "y2": 6, "colour": 153},
    {"type": "line", "x": 53, "y": 0, "x2": 53, "y2": 6, "colour": 153},
    {"type": "line", "x": 89.5, "y": 0, "x2": 89.5, "y2": 6, "colour": 153},
    {"type": "line", "x": 112, "y": 0, "x2": 112, "y2": 6, "colour": 153},
    {"type": "line", "x": 133, "y": 0, "x2": 133, "y2": 6, "colour": 153},
    {"type": "value", "value": "STRAND_POS", "x": 1, "y": 1.75, "width": 15, "size": 2.5, "colour": 155},
    {"type": "value", "value": "NUMBER", "x": 18, "y": 1.75, "width": 7, "size": 2.5, "colour": 155, "align": "right"},
    {"type": "value", "value": "STRAND_PULL_FORCE * 1000", "x": 27, "y": 1.75, "width": 25, "size": 2.5, "colour": 155, "quantity": "Force", "unit": "kN|kip", "decimals": 1, "align": "right"},
    {"type": "value", "value": "STRAND_DEBONDED_STRANDS_1", "x": 54, "y": 1.75, "width": 35, "size": 2.5, "colour": 155},
    {"type": "value", "value": "if STRAND_DEBOND_LEN_START_1 > 0 then STRAND_DEBOND_LEN_START_1 else \"\"", "x": 90.5, "y": 1.75, "width": 20.5, "size": 2.5, "colour": 155, "quantity": "Length", "unit": "mm|ft-frac", "decimals": 0, "align": "right"},
    {"type": "value", "value": "if STRAND_DEBOND_LEN_MIDDLE_1 > 0 then STRAND_DEBOND_LEN_MIDDLE_1 else \"\"", "x": 113, "y": 1.75, "width": 19, "size": 2.5, "colour": 155, "quantity": "Length", "unit": "mm|ft-frac", "decimals": 0, "align": "right"},
    {"type": "value", "value": "if STRAND_DEBOND_LEN_END_1 > 0 then STRAND_DEBOND_LEN_END_1 else \"\"", "x": 134, "y": 1.75, "width": 19, "size": 2.5, "colour": 155, "quantity": "Length", "unit": "mm|ft-frac", "decimals": 0, "align": "right"}
  ], "rows": [
    {"content": "STRAND", "height": 6, "rule": "STRAND_DEBONDED_STRANDS_2 != \"\"", "elements": [
      {"type": "rectangle", "x": 0, "y": 0, "width": 154, "height": 6, "colour": 153},
      {"type": "line", "x": 17, "y": 0, "x2": 17, "y2": 6, "colour": 153},
      {"type": "line", "x": 26, "y": 0, "x2": 26, "y2": 6, "colour": 153},
      {"type": "line", "x": 53, "y": 0, "x2": 53, "y2": 6, "colour": 153},
      {"type": "line", "x": 89.5, "y": 0, "x2": 89.5, "y2": 6, "colour": 153},
      {"type": "line", "x": 112, "y": 0, "x2": 112, "y2": 6, "colour": 153},
      {"type": "line", "x": 133, "y": 0, "x2": 133, "y2": 6, "colour": 153},
      {"type": "value", "value": "STRAND_DEBONDED_STRANDS_2", "x": 54, "y": 1.75, "width": 35, "size": 2.5, "colour": 155},
      {"type": "value", "value": "if STRAND_DEBOND_LEN_START_2 > 0 then STRAND_DEBOND_LEN_START_2 else \"\"", "x": 90.5, "y": 1.75, "width": 20.5, "size": 2.5, "colour": 155, "quantity": "Length", "unit": "mm|ft-frac", "decimals": 0, "align": "right"},
      {"type": "value", "value": "if STRAND_DEBOND_LEN_MIDDLE_2 > 0 then STRAND_DEBOND_LEN_MIDDLE_2 else \"\"", "x": 113, "y": 1.75, "width": 19, "size": 2.5, "colour": 155, "quantity": "Length", "unit": "mm|ft-frac", "decimals": 0, "align": "right"},
      {"type": "value", "value": "if STRAND_DEBOND_LEN_END_2 > 0 then STRAND_DEBOND_LEN_END_2 else \"\"", "x": 134, "y": 1.75, "width": 19, "size": 2.5, "colour": 155, "quantity": "Length", "unit": "mm|ft-frac", "decimals": 0, "align": "right"}
    ]},
    {"content": "STRAND", "height": 6, "rule": "STRAND_DEBONDED_STRANDS_3 != \"\"", "elements": [
      {"type": "rectangle", "x": 0, "y": 0, "width": 154, "height": 6, "colour": 153},
      {"type": "line", "x": 17, "y": 0, "x2": 17, "y2": 6, "colour": 153},
      {"type": "line", "x": 26, "y": 0, "x2": 26, "y2": 6, "colour": 153},
      {"type": "line", "x": 53, "y": 0, "x2": 53, "y2": 6, "colour": 153},
      {"type": "line", "x": 89.5, "y": 0, "x2": 89.5, "y2": 6, "colour": 153},
      {"type": "line", "x": 112, "y": 0, "x2": 112, "y2": 6, "colour": 153},
      {"type": "line", "x": 133, "y": 0, "x2": 133, "y2": 6, "colour": 153},
      {"type": "value", "value": "STRAND_DEBONDED_STRANDS_3", "x": 54, "y": 1.75, "width": 35, "size": 2.5, "colour": 155},
      {"type": "value", "value": "if STRAND_DEBOND_LEN_START_3 > 0 then STRAND_DEBOND_LEN_START_3 else \"\"", "x": 90.5, "y": 1.75, "width": 20.5, "size": 2.5, "colour": 155, "quantity": "Length", "unit": "mm|ft-frac", "decimals": 0, "align": "right"},
      {"type": "value", "value": "if STRAND_DEBOND_LEN_MIDDLE_3 > 0 then STRAND_DEBOND_LEN_MIDDLE_3 else \"\"", "x": 113, "y": 1.75, "width": 19, "size": 2.5, "colour": 155, "quantity": "Length", "unit": "mm|ft-frac", "decimals": 0, "align": "right"},
      {"type": "value", "value": "if STRAND_DEBOND_LEN_END_3 > 0 then STRAND_DEBOND_LEN_END_3 else \"\"", "x": 134, "y": 1.75, "width": 19, "size": 2.5, "colour": 155, "quantity": "Length", "unit": "mm|ft-frac", "decimals": 0, "align": "right"}
    ]},
    {"content": "STRAND", "height": 6, "rule": "STRAND_DEBONDED_STRANDS_4 != \"\"", "elements": [
      {"type": "rectangle", "x": 0, "y": 0, "width": 154, "height": 6, "colour": 153},
      {"type": "line", "x": 17, "y": 0, "x2": 17, "y2": 6, "colour": 153},
      {"type": "line", "x": 26, "y": 0, "x2": 26, "y2": 6, "colour": 153},
      {"type": "line", "x": 53, "y": 0, "x2": 53, "y2": 6, "colour": 153},
      {"type": "line", "x": 89.5, "y": 0, "x2": 89.5, "y2": 6, "colour": 153},
      {"type": "line", "x": 112, "y": 0, "x2": 112, "y2": 6, "colour": 153},
      {"type": "line", "x": 133, "y": 0, "x2": 133, "y2": 6, "colour": 153},
      {"type": "value", "value": "STRAND_DEBONDED_STRANDS_4", "x": 54, "y": 1.75, "width": 35, "size": 2.5, "colour": 155},
      {"type": "value", "value": "if STRAND_DEBOND_LEN_START_4 > 0 then STRAND_DEBOND_LEN_START_4 else \"\"", "x": 90.5, "y": 1.75, "width": 20.5, "size": 2.5, "colour": 155, "quantity": "Length", "unit": "mm|ft-frac", "decimals": 0, "align": "right"},
      {"type": "value", "value": "if STRAND_DEBOND_LEN_MIDDLE_4 > 0 then STRAND_DEBOND_LEN_MIDDLE_4 else \"\"", "x": 113, "y": 1.75, "width": 19, "size": 2.5, "colour": 155, "quantity": "Length", "unit": "mm|ft-frac", "decimals": 0, "align": "right"},
      {"type": "value", "value": "if STRAND_DEBOND_LEN_END_4 > 0 then STRAND_DEBOND_LEN_END_4 else \"\"", "x": 134, "y": 1.75, "width": 19, "size": 2.5, "colour": 155, "quantity": "Length", "unit": "mm|ft-frac", "decimals": 0, "align": "right"}
    ]},
    {"content": "STRAND", "height": 6, "rule": "STRAND_DEBONDED_STRANDS_5 != \"\"", "elements": [
      {"type": "rectangle", "x": 0, "y": 0, "width": 154, "height": 6, "colour": 153},
      {"type": "line", "x": 17, "y": 0, "x2": 17, "y2": 6, "colour": 153},
      {"type": "line", "x": 26, "y": 0, "x2": 26, "y2": 6, "colour": 153},
      {"type": "line", "x": 53, "y": 0, "x2": 53, "y2": 6, "colour": 153},
      {"type": "line", "x": 89.5, "y": 0, "x2": 89.5, "y2": 6, "colour": 153},
      {"type": "line", "x": 112, "y": 0, "x2": 112, "y2": 6, "colour": 153},
      {"type": "line", "x": 133, "y": 0, "x2": 133, "y2": 6, "colour": 153},
      {"type": "value", "value": "STRAND_DEBONDED_STRANDS_5", "x": 54, "y": 1.75, "width": 35, "size": 2.5, "colour": 155},
      {"type": "value", "value": "if STRAND_DEBOND_LEN_START_5 > 0 then STRAND_DEBOND_LEN_START_5 else \"\"", "x": 90.5, "y": 1.75, "width": 20.5, "size": 2.5, "colour": 155, "quantity": "Length", "unit": "mm|ft-frac", "decimals": 0, "align": "right"},
      {"type": "value", "value": "if STRAND_DEBOND_LEN_MIDDLE_5 > 0 then STRAND_DEBOND_LEN_MIDDLE_5 else \"\"", "x": 113, "y": 1.75, "width": 19, "size": 2.5, "colour": 155, "quantity": "Length", "unit": "mm|ft-frac", "decimals": 0, "align": "right"},
      {"type": "value", "value": "if STRAND_DEBOND_LEN_END_5 > 0 then STRAND_DEBOND_LEN_END_5 else \"\"", "x": 134, "y": 1.75, "width": 19, "size": 2.5, "colour": 155, "quantity": "Length", "unit": "mm|ft-frac", "decimals": 0, "align": "right"}
    ]},
    {"content": "STRAND", "height": 6, "rule": "STRAND_DEBONDED_STRANDS_6 != \"\"", "elements": [
      {"type": "rectangle", "x": 0, "y": 0, "width": 154, "height": 6, "colour": 153},
      {"type": "line", "x": 17, "y": 0, "x2": 17, "y2": 6, "colour": 153},
      {"type": "line", "x": 26, "y": 0, "x2": 26, "y2": 6, "colour": 153},
      {"type": "line", "x": 53, "y": 0, "x2": 53, "y2": 6, "colour": 153},
      {"type": "line", "x": 89.5, "y": 0, "x2": 89.5, "y2": 6, "colour": 153},
      {"type": "line", "x": 112, "y": 0, "x2": 112, "y2": 6, "colour": 153},
      {"type": "line", "x": 133, "y": 0, "x2": 133, "y2": 6, "colour": 153},
      {"type": "value", "value": "STRAND_DEBONDED_STRANDS_6", "x": 54, "y": 1.75, "width": 35, "size": 2.5, "colour": 155},
      {"type": "value", "value": "if STRAND_DEBOND_LEN_START_6 > 0 then STRAND_DEBOND_LEN_START_6 else \"\"", "x": 90.5, "y": 1.75, "width": 20.5, "size": 2.5, "colour": 155, "quantity": "Length", "unit": "mm|ft-frac", "decimals": 0, "align": "right"},
      {"type": "value", "value": "if STRAND_DEBOND_LEN_MIDDLE_6 > 0 then STRAND_DEBOND_LEN_MIDDLE_6 else \"\"", "x": 113, "y": 1.75, "width": 19, "size": 2.5, "colour": 155, "quantity": "Length", "unit": "mm|ft-frac", "decimals": 0, "align": "right"},
      {"type": "value", "value": "if STRAND_DEBOND_LEN_END_6 > 0 then STRAND_DEBOND_LEN_END_6 else \"\"", "x": 134, "y": 1.75, "width": 19, "size": 2.5, "colour": 155, "quantity": "Length", "unit": "mm|ft-frac", "decimals": 0, "align": "right"}
    ]}
  ]}]
}
