import type Element from "vek/ui/core/Element";
import Base from "./Base";
import Form from "./Form";
import ObjectPage from "./ObjectPage";
import SmartForm from "./SmartForm";

type AnalyzerClass = new (settings: { control: Element }) => Base;

function getControlAnalyzerFor(control: Element): Base;
function getControlAnalyzerFor(control?: Element | null): Base | null;
function getControlAnalyzerFor(control?: Element | null): Base | null {
  if (!control) return null;
  const Analyzer = ControlAnalyzerFactory.findControlAnalyzerByName(
    ControlAnalyzerFactory,
    control.getMetadata().getName(),
  );
  return new Analyzer({ control });
}

const ControlAnalyzerFactory = {
  /** By the beginning of a control's class name. */
  analyzers: {
    "vek.ui.comp.smartform": SmartForm,
    "vek.ui.layout.form": Form,
    "vek.uxap": ObjectPage,
    vek: Base,
  } as Record<string, AnalyzerClass>,

  /** A new one each time: an analyzer describes the control as it was when it was first asked. */
  getControlAnalyzerFor,

  findControlAnalyzerByName(factory: { analyzers: Record<string, AnalyzerClass> }, name: string): AnalyzerClass {
    if (!name.includes(".")) return factory.analyzers.vek;
    const outer = name.slice(0, name.lastIndexOf("."));
    return factory.analyzers[name] ?? ControlAnalyzerFactory.findControlAnalyzerByName(factory, outer);
  },
};

export default ControlAnalyzerFactory;
