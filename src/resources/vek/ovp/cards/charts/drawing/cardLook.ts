/** The viz properties that the charts of all cards have. With "chartNav" a chart is one link, and has no points to choose. */
export default function cardLook(navigation: string | undefined) {
  return {
    legend: { isScrollable: false },
    title: { visible: false },
    interaction: {
      noninteractiveMode: navigation === "chartNav",
      selectability: {
        legendSelection: false,
        axisLabelSelection: false,
        mode: "EXCLUSIVE",
        plotLassoSelection: false,
        plotStdSelection: true,
      },
      zoom: { enablement: "disabled" },
    },
  };
}
