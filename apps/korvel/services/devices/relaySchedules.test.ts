/** @jest-environment ./cloud/testing/nodeEnvironment.ts */
import { openTestBusiness, type TestTill, until } from '@/apps/korvel/testing/openTestBusiness';
import { seeded } from '@/apps/korvel/testing/schedule';
import { orders } from '@/apps/korvel/testing/subjects/orders';
import { Air } from '@/platform/testing/lan';

// `npm run schedules` runs many of them. SEED=7 begins with that one, SCHEDULES=1 runs it alone.
const first = Number(process.env.SEED ?? 1);
const count = Number(process.env.SCHEDULES ?? 1);
/**
 * SEED=7 with SCHEDULES=3 gives 7, 8 and 9.
 */
const seeds = Array.from({ length: count }, (_, index) => first + index);
const STEPS = Number(process.env.STEPS ?? 120);
const DEVICES = Number(process.env.DEVICES ?? 4);

const loadRelay = () => ({
  ...(require('@/apps/korvel/services/devices/lanRelayService') as typeof import('./lanRelayService')),
  ...(require('@/platform/testing/lan') as typeof import('@/platform/testing/lan')),
});

test.each(seeds)(
  'without the internet, devices that vanish and return hold the same in the end, and then the cloud does: schedule %i',
  async (seed) => {
    const random = seeded(seed);
    // The subject needs the session of a business that is opened with this very function, so the
    // closure handed over reads a variable that gets its real value afterwards.
    let load = () => undefined as unknown as ReturnType<typeof loadBoth>;
    const business = await openTestBusiness({ load: () => load(), vertical: 'cafe' });
    const { businessId, branchId } = business.session;
    const subject = orders(business.session);
    const loadBoth = () => ({ ...subject.load(), ...loadRelay() });
    load = loadBoth;
    const air = new Air();
    // The second number is drawn only if the first did not lose the message: about 1% are lost, 2%
    // come twice and 97% once.
    air.carry = () => ({
      // The line loses some messages, and says some twice.
      times: random() < 0.01 ? 0 : random() < 0.02 ? 2 : 1,
      delayMs: random() * 20,
    });
    type Till = TestTill<ReturnType<typeof loadBoth>>;
    const join = ({ own }: Till) =>
      own.lanRelayService.enable({ businessId, branchId, deviceLabel: 'Main POS' }, 'host');
    const open = async (before?: Till) => {
      const till = await business.openTill(before);
      await subject.open?.(till.own);
      till.own.testLan.breathe(air);
      await join(till);
      return till;
    };
    const tills: Till[] = [];
    try {
      while (tills.length < DEVICES) tills.push(await open());
      // The cloud is cut off only after each till has found a peer, so the schedule starts from a
      // working relay.
      await until(async () => tills.every(({ own }) => own.lanRelayService.getState().peers > 0));
      for (const till of tills) till.setOnline(false);
      const oneOf = <T>(list: readonly T[]) => list[Math.floor(random() * list.length)] as T;
      for (let step = 0; step < STEPS; step += 1) {
        const till = oneOf(tills);
        // One draw picks the step: 10% stop a relay, 20% join again, 10% change who can reach
        // whom, and the other 60% act on the orders.
        const chance = random();
        const ids = air.ids();
        if (chance < 0.1) till.own.lanRelayService.stop();
        else if (chance < 0.3) await join(till);
        else if (chance < 0.4) air.keepApart(oneOf(ids), oneOf(ids), random() < 0.5);
        else await subject.act(till.own, random);
        await new Promise((resolve) => setTimeout(resolve, random() * 60));
      }
      air.calm();
      // A till whose last relay step was a stop is still off, and would never catch up without
      // this.
      for (const till of tills) await join(till);
      // Each till gives what it holds and what it expects, so four tills give eight values, and
      // they agree when these make one distinct text.
      const tell = () => Promise.all(tills.flatMap(({ own }) => [subject.read(own), subject.expected(own)]));
      const agree = async () => new Set((await tell()).map((told) => JSON.stringify(told))).size === 1;
      // A wait that runs out is swallowed here, so that the comparison below fails and shows what
      // differs.
      await until(agree).catch(() => undefined);
      const [held, ...others] = await tell();
      for (const other of others) expect(other).toEqual(held);
      // The line comes back to one of them, whose owner has it in her pocket.
      for (const till of tills) till.setOnline(true);
      const inCloud = async () => {
        const rows = await business.cloud.sql<{ id: string }>(
          "select line ->> 'id' as id from korvel_orders, jsonb_array_elements(record -> 'lines') line",
        );
        // Sorted but not made unique: a line that reached the cloud twice keeps the two lists from
        // matching.
        return rows.map(({ id }) => id).sort();
      };
      // Any till would do, since all were just found to hold the same.
      const lines = (await tills[0]?.own.orders.find({ businessId, branchId }))
        ?.flatMap((order) => order.lines.map(({ id }) => id))
        .sort();
      // Nothing catches this wait: if the cloud never gets exactly these lines, the test fails
      // here.
      await until(async () => JSON.stringify(await inCloud()) === JSON.stringify(lines));
      await until(agree).catch(() => undefined);
      const [after, ...rest] = await tell();
      for (const other of rest) expect(other).toEqual(after);
      // Coming back online may bring the orders to the cloud, but must not change what the tills
      // had agreed on without it.
      expect(after).toEqual(held);
    } finally {
      // Runs after a failure too, so that no relay goes on while the business is closed.
      for (const { own } of tills) own.lanRelayService.stop();
      await business.end();
    }
  },
  300_000,
);
