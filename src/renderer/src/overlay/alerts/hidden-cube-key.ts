/** The key that opens hidden cubes, carried in the page itself. */
export { default as hiddenCubeKey } from './hidden-cube-key.webp?inline';
