import type Electron from 'electron';
import { shellState } from './shell-state';

export class MenuItem {
  readonly id: string;
  readonly type: string;
  readonly role: string | undefined;
  readonly submenu: Menu | undefined;
  label: string;
  enabled: boolean;
  visible: boolean;
  checked: boolean;
  readonly #click: Electron.MenuItemConstructorOptions['click'];

  constructor(options: Electron.MenuItemConstructorOptions) {
    const { submenu } = options;
    this.id = options.id ?? '';
    this.role = options.role;
    this.type = options.type ?? (submenu ? 'submenu' : 'normal');
    this.label = options.label ?? options.role ?? '';
    this.enabled = options.enabled ?? true;
    this.visible = options.visible ?? true;
    this.checked = options.checked ?? false;
    this.submenu = Array.isArray(submenu)
      ? Menu.buildFromTemplate(submenu)
      : (submenu as unknown as Menu | undefined);
    this.#click = options.click;
  }

  click() {
    if (!this.enabled) throw new Error(`"${this.label}" can't be chosen now`);
    if (this.type === 'checkbox') this.checked = !this.checked;
    this.#click?.(this as unknown as Electron.MenuItem, undefined, {} as Electron.KeyboardEvent);
  }
}

export class Menu {
  items: MenuItem[] = [];

  static buildFromTemplate(
    template: (Electron.MenuItemConstructorOptions | Electron.MenuItem | MenuItem)[],
  ) {
    const menu = new Menu();
    menu.items = template.map((entry) =>
      entry instanceof MenuItem
        ? entry
        : new MenuItem(entry as Electron.MenuItemConstructorOptions),
    );
    return menu;
  }

  static setApplicationMenu(menu: Menu | null) {
    shellState.applicationMenu = menu;
  }

  append(item: MenuItem) {
    this.items.push(item);
  }

  insert(position: number, item: MenuItem) {
    this.items.splice(position, 0, item);
  }

  /** Chooses the entry with this label, also one inside a submenu. */
  choose(label: string) {
    const item = this.#all().find((entry) => entry.label === label);
    if (!item) throw new Error(`The menu has no entry "${label}"`);
    item.click();
  }

  /** The labels as somebody reads them. */
  labels() {
    const shown = this.items.filter(({ visible }) => visible);
    return shown.map(({ type, label }) => (type === 'separator' ? '-' : label));
  }

  #all(): MenuItem[] {
    return this.items.flatMap((item) => [item, ...(item.submenu ? item.submenu.#all() : [])]);
  }

  popup() {}
}
