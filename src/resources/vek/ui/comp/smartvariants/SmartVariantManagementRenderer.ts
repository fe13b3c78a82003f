import type RenderManager from "vek/ui/core/RenderManager";
import type SmartVariantManagement from "./SmartVariantManagement";

export default {
  render(output: RenderManager, management: SmartVariantManagement): void {
    output.open("div", { root: management, class: "vekUiCompVariants" });
    output.renderControl(management._oButton).close("div");
  },
};
