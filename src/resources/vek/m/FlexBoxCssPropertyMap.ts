/** What stands for a flex property in the older dialects; "<number>" is the item's value, null means not supported. */
const FlexBoxCssPropertyMap: Record<string, Record<string, Record<string, string> | null>> = {
  spec0907: {
    order: { "box-ordinal-group": "<number>" },
    "flex-grow": { "box-flex": "<number>" },
    "flex-shrink": null,
    "flex-basis": null,
  },
  specie10: {
    order: { "flex-order": "<number>" },
    "flex-grow": { "flex-positive": "<number>", "flex-preferred-size": "auto" },
    "flex-shrink": { "flex-negative": "<number>" },
    "flex-basis": { "flex-preferred-size": "<number>" },
  },
};

export default FlexBoxCssPropertyMap;
