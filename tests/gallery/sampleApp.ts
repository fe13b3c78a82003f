import Shell from "vek/brelm/Shell";
import NavContainer from "vek/m/NavContainer";
import Page from "vek/m/Page";

/** An app of the sample launchpad, opened by the shell. */
export function sampleApp(title: string, component: string): NavContainer {
  vek.util.registerModulePath("launchpad", "/launchpad");
  // The shell would load it later, and the page would count as ready without it.
  vek.ui.component.load({ name: component, manifestFirst: true });
  history.replaceState(null, "", "#Sample-show");
  const pages = new NavContainer({ height: "100%", pages: [new Page({ title: "Home" })] });
  new Shell(pages, { "Sample-show": { title, component } }).start();
  // The gallery has a main area of its own.
  (pages.getPages().at(-1) as Page).destroyLandmarkInfo();
  return pages;
}
