/** The start page fetches the shell only when something needs it. In every other page it is there. */
export default function useShell(use: (shell: ContainerModules["dortex-plugin-nuvraclient.Shell"]) => void): void {
  container.complete(() => use(container.require("dortex-plugin-nuvraclient.Shell")));
}
