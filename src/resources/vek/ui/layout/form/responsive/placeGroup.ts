/*
 * Works out, for XL, L and M separately, where a group's item falls when the groups fill lines of
 * the configured number of columns. The result goes into the item's grid data, which is created if
 * there is none. It relies on the group's index among the visible groups, so a changed list needs
 * a new pass over the items.
 */
import type Control from "vek/ui/core/Control";
import findLayoutData from "../../findLayoutData";
import GridData from "../../GridData";
import type FormContainer from "../FormContainer";
import type ResponsiveGridLayout from "../ResponsiveGridLayout";

/** Gives the item of one of the visible groups its line breaks, and classes that say where in the main grid it is. */
export default function placeGroup(
  layout: ResponsiveGridLayout,
  item: Control,
  groups: FormContainer[],
  index: number,
): void {
  const next = findLayoutData(groups[index + 1], GridData);
  const [XL, L, M] = (["XL", "L", "M"] as const).map((size) => {
    const given: number = layout.getProperty(`columns${size}`);
    const columns = Math.max(size === "XL" && given <= 0 ? layout.getColumnsL() : given, 1);
    // A break asked for by the next group ends this line early.
    const isCutShort = next?.getLinebreak() || next?.getProperty(`linebreak${size}`);
    return {
      size,
      startsLine: (index + 1) % columns === 1,
      LastCont: isCutShort || (index + 1) % columns === 0,
      LastRow: !isCutShort && index >= groups.length - (groups.length % columns || columns),
      FirstRow: index < columns,
    };
  });
  const classes = (["LastCont", "LastRow", "FirstRow"] as const).flatMap((flag) =>
    [XL, L, M].filter((place) => place[flag]).map(({ size }) => `vekUiFormResGrid${flag}${size}`),
  );

  const data = findLayoutData(item, GridData) ?? new GridData(`${item.getId()}--LD`);
  data.setLinebreakL(L.startsLine).setLinebreakM(M.startsLine)._setStylesInternal(classes.join(" "));
  // XL is left alone unless it has its own column count or its line break was changed before.
  if (layout.getColumnsXL() > 0 || data._getLinebreakXLChanged()) data.setLinebreakXL(XL.startsLine);
  if (!data.getParent()) item.setLayoutData(data);
}
