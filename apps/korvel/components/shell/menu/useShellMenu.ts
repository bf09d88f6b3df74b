import { useState, useSyncExternalStore } from 'react';
import { sidebarPreference } from '@/apps/korvel/services/shell/sidebarPreference';
import { getDeviceModeSync, subscribeDeviceMode } from '@/apps/korvel/services/workspace/deviceMode';
import { breakpoints } from '@/ui/tokens';
import { getShellForm } from './shellForm';

export interface ShellMenuSurroundings {
  width: number;
  path: string;
  signedIn: boolean;
  preferCompactSidebar: boolean;
}

/** The form of the shell on this device and window, and the menu's own opening and closing. */
export function useShellMenu(surroundings: ShellMenuSurroundings) {
  const deviceMode = useSyncExternalStore(subscribeDeviceMode, getDeviceModeSync);
  const collapsed = useSyncExternalStore(sidebarPreference.subscribe, sidebarPreference.get);
  const [drawerOpen, setDrawerOpen] = useState(false);
  const [menuOverlay, setMenuOverlay] = useState(false);
  const form = getShellForm({ ...surroundings, deviceMode, collapsed, menuOverlay });

  /** Where a screen has no room for the whole menu, it opens over the screen and is not remembered. */
  function toggleSidebar() {
    if (surroundings.width < breakpoints.tablet) setMenuOverlay(form.menu !== 'floating');
    else sidebarPreference.set(form.menu === 'expanded');
  }

  return {
    ...form,
    showsKitchen: deviceMode === 'kitchen_display',
    drawerOpen: drawerOpen && form.menu === 'drawer',
    toggleSidebar,
    openSidebar() {
      if (form.menu === 'drawer') setDrawerOpen(true);
      if (form.menu === 'rail') toggleSidebar();
    },
    closeMenus() {
      setDrawerOpen(false);
      setMenuOverlay(false);
    },
  };
}
