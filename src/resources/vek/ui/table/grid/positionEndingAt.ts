/**
 * The scroll position, in rows and their fractions, at which the row before `end` touches the lower edge of a view.
 * @param heightAt Never 0.
 */
export default function positionEndingAt(end: number, viewHeight: number, heightAt: (index: number) => number): number {
  let room = viewHeight;
  for (let index = end - 1; index >= 0; index--) {
    const height = heightAt(index);
    // Less than half a pixel is a matter of rounding.
    if (room < height + 0.5) return room > height - 0.5 ? index : index + 1 - room / height;
    room -= height;
  }
  return 0;
}
