import Shell from "vek/brelm/Shell";
import NavContainer from "vek/m/NavContainer";
import Page from "vek/m/Page";

/** An app of the sample launchpad, opened by the shell. */
export function sampleApp(title: string, component: string): NavContainer {
  vek.util.registerModulePath("launchpad", "/launchpad");
  // The sample apps have no bundles, which the shell would ask for.
  vek.util.require(`${component}.Component`);
  history.replaceState(null, "", "#Sample-show");
  const pages = new NavContainer({ height: "100%", pages: [new Page({ title: "Home" })] });
  new Shell(pages, { "Sample-show": { title, component } }).start();
  // The gallery has a main area of its own.
  (pages.getPages().at(-1) as Page).destroyLandmarkInfo();
  return pages;
}
