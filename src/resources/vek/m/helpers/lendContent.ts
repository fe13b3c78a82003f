import type Control from "vek/ui/core/Control";

/**
 * Has a page or popup show controls after its own content. They stay with their parent, and so keep their place,
 * their models and their bindings. Each call replaces the controls of the one before.
 */
export default function lendContent(container: Control, controls: Control[]): void {
  const getContent = () => [
    ...(container.getAggregation<Control[] | null>("content") ?? []),
    ...controls.filter((control) => !control.bIsDestroyed),
  ];
  Object.assign(container, { getContent }).invalidate();
}
