/** The ids under which the library registers its number formats. */
export default {
  valueAxis: "__Pelto__ShortIntegerMaxFraction10",
  legend: "__Pelto__ShortIntegerMaxFraction2",
  tooltip: "__Pelto__FloatMaxFraction2",
} as const;
