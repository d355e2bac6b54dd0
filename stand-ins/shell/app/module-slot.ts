/** Modules of the stand-in once the app has imported it, for packages that ask the old module loader. */
export const moduleSlot: { electron: object | null; koffi: object | null } = {
  electron: null,
  koffi: null,
};
