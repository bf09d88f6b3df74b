import NodeEnvironment from './nodeEnvironment';
import { TestCloud } from './testCloud';

/** The app reads the address of its cloud while its modules load, so the cloud runs before the test file does. */
export default class AppEnvironment extends NodeEnvironment {
  private cloud: TestCloud | null = null;

  override async setup(): Promise<void> {
    await super.setup();
    this.cloud = await TestCloud.start();
    const { url: supabaseUrl, anonKey: supabaseKey } = this.cloud;
    Object.assign(this.global, {
      testCloud: this.cloud,
      __KORVEL_SETTINGS__: { supabaseUrl, supabaseKey },
    });
  }

  override async teardown(): Promise<void> {
    await this.cloud?.stop();
    await super.teardown();
  }
}
