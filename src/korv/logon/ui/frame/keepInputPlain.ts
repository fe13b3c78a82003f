import type Control from "vek/ui/core/Control";

/** Stops the keyboard and the browser from changing or remembering what is typed inside a control. */
export default function keepInputPlain(control: Control): void {
  control.addEventDelegate({
    onAfterRendering() {
      for (const element of control.getDomRef()?.querySelectorAll("input, textarea, select, button") ?? []) {
        for (const name of ["autocapitalize", "autocorrect", "autocomplete"]) element.setAttribute(name, "off");
      }
    },
  });
}
