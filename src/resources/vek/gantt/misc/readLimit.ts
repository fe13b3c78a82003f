/** How many entries a chart reads of a list that it needs as a whole. A model's size limit would drop some without a word. */
export default 100_000;
