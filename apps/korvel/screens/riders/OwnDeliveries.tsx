import { useEffect, useEffectEvent, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { sayFailure } from '@/apps/korvel/components/forms/sayFailure';
import { useContactLost } from '@/apps/korvel/components/sync/useContactLost';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import type { DeliveryStatus, RiderAssignment } from '@/apps/korvel/offline/riders/riderRecords';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { riderDispatchService } from '@/apps/korvel/services/riders/riderDispatchService';
import { riderOfDevice } from '@/apps/korvel/services/riders/riderOfDevice';
import { notify } from '@/platform/device/dialogs';
import { currentPosition, requestPermission } from '@/platform/device/location';
import { fillText } from '@/platform/values/filledText';
import { formatPeso } from '@/platform/values/money';
import { nearTimeText } from '@/platform/values/timeTexts';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { KitButton } from '@/ui/kit/KitButton';
import { KitEmptyState } from '@/ui/kit/KitEmptyState';
import { KitSectionCard } from '@/ui/kit/KitSectionCard';
import { KitSwitch } from '@/ui/kit/KitSwitch';
import { useVisibleText } from '@/ui/language/useVisibleText';
import { useNewUnderFinger } from '@/ui/lateTap';
import { LoadingSpinner } from '@/ui/lists/LoadingSpinner';
import { colors, fontSize, fontWeight, spacing } from '@/ui/tokens';
import { useAction } from '@/ui/useAction';
import { call, openMap, placeText } from './deliveryWords';

const EVERY_MS = 60_000;

/** The next step of a delivery, as a button says it. */
const steps: Readonly<Partial<Record<DeliveryStatus, { to: DeliveryStatus; label: string }>>> = {
  assigned: { to: 'accepted', label: 'Accept' },
  accepted: { to: 'picked_up', label: 'Picked it up' },
  picked_up: { to: 'delivered', label: 'Given to customer' },
};

/** Nobody waits for what was called off: it ends at the shop, or before it has left. */
const stepOf = ({ status, isCalledOff }: RiderAssignment) =>
  isCalledOff
    ? { to: 'cancelled' as const, label: status === 'picked_up' ? 'Brought it back' : 'Remove' }
    : steps[status];

/** A rider's own phone: where to go next, whom to call, what to collect. */
export function OwnDeliveries({ scope }: { scope: BranchScope }) {
  const [riderId, setRiderId] = useState(riderOfDevice.peek());
  const { value: known } = useLoaded({ of: 'rider of device', load: () => riderOfDevice.load() });
  const id = riderId ?? known;
  const { value: dispatch } = useLoaded({
    of: scope,
    domains: ['riders'],
    load: () => riderDispatchService.list(scope),
  });
  if (!dispatch || id === undefined) return <LoadingSpinner />;
  const rider = dispatch.riders.find((each) => each.id === id);
  const choose = async (next: string) => {
    await riderOfDevice.save(next);
    setRiderId(next);
  };
  if (!rider) {
    return dispatch.riders.length === 0 ? (
      <KitEmptyState title="No riders yet." subtitle="Ask the shop to add you to its riders." />
    ) : (
      <KitSectionCard title="Who are you?">
        {dispatch.riders.map(({ id: own, displayName }) => (
          <KitButton key={own} tone="secondary" label={displayName} onPress={() => choose(own)} />
        ))}
      </KitSectionCard>
    );
  }
  return <Deliveries scope={scope} riderId={rider.id} name={rider.displayName} onLeave={() => choose('')} />;
}

interface DeliveriesProps {
  scope: BranchScope;
  riderId: string;
  name: string;
  onLeave: () => void;
}

function Deliveries({ scope, riderId, name, onLeave }: DeliveriesProps) {
  const { value: own = [] } = useLoaded({
    of: { ...scope, riderId },
    domains: ['riders', 'operations'],
    load: () => riderDispatchService.ofRider(scope, riderId),
  });
  const { value: brought = [] } = useLoaded({
    of: { ...scope, riderId },
    domains: ['riders'],
    load: () => riderDispatchService.broughtBy(scope, riderId),
  });
  const lostSince = useContactLost();
  const [isShared, setShared] = useState(false);
  const isOnTheWay = own.some(({ status }) => status !== 'assigned');
  const tell = useEffectEvent(async () => {
    const position = await currentPosition().catch(() => 'not_available' as const);
    if (position !== 'not_available') await riderDispatchService.recordLocation(scope, riderId, position);
  });
  useEffect(() => {
    if (!isShared || !isOnTheWay) return;
    const send = () => void tell().catch(() => undefined);
    send();
    const timer = setInterval(send, EVERY_MS);
    return () => clearInterval(timer);
  }, [isShared, isOnTheWay]);

  async function share(next: boolean) {
    if (next && (await requestPermission()) !== 'granted') {
      await notify('Location is off', 'Allow this app to see where the phone is, then try again.');
      return;
    }
    setShared(next);
  }

  return (
    <>
      <KitSectionCard>
        <View style={atoms.lineMd}>
          <View style={atoms.words}>
            <AppText translate={false} style={styles.name}>
              {name}
            </AppText>
            <AppText muted variant="caption">
              Show the shop where I am, while I carry something
            </AppText>
          </View>
          <KitSwitch name="Share my location" value={isShared} onChange={share} />
        </View>
        {own.length === 0 ? (
          <KitButton compact tone="quiet" label="This is not me" onPress={onLeave} />
        ) : null}
      </KitSectionCard>
      {lostSince ? (
        <AppText role="status" style={styles.old}>
          {fillText('Not updated since {time}', { time: nearTimeText(lostSince) })}
        </AppText>
      ) : null}
      {own.length === 0 ? (
        <KitEmptyState
          title="Nothing to deliver."
          subtitle="What the shop gives you appears here by itself."
        />
      ) : null}
      {own.map((delivery) => (
        <OwnDelivery key={`${delivery.id} ${delivery.status}`} scope={scope} delivery={delivery} />
      ))}
      {brought.length > 0 ? (
        <KitSectionCard title="Given to customer">
          {brought.map((delivery) => (
            <Brought key={delivery.id} scope={scope} delivery={delivery} />
          ))}
        </KitSectionCard>
      ) : null}
    </>
  );
}

function OwnDelivery({ scope, delivery }: { scope: BranchScope; delivery: RiderAssignment }) {
  const say = useVisibleText();
  const { action, act } = useAction<'step'>(sayFailure('This was not saved.'));
  const { id, status, orderNumber, customerName, customerPhone, note, toCollect } = delivery;
  const next = stepOf(delivery);
  // The next step, or the next address, has its button where this one's was.
  useNewUnderFinger();
  const place = placeText(delivery);
  return (
    <KitSectionCard>
      <AppText translate={!delivery.address} style={styles.place}>
        {place}
      </AppText>
      <AppText translate={false} muted>
        {[customerName, orderNumber, note].filter(Boolean).join(' · ')}
      </AppText>
      {delivery.isCalledOff ? (
        <AppText style={styles.collect}>
          {status === 'picked_up' ? 'Called off. Bring it back to the shop.' : 'Called off'}
        </AppText>
      ) : null}
      {toCollect > 0 ? (
        <AppText style={styles.collect}>
          {fillText('To collect: {amount}', { amount: formatPeso(toCollect) })}
        </AppText>
      ) : null}
      <View style={atoms.row}>
        <KitButton
          tone="secondary"
          label="Open map"
          onPress={() => void openMap(say(place))}
          style={atoms.grow}
        />
        {customerPhone ? (
          <KitButton
            tone="secondary"
            label="Call"
            onPress={() => void call(customerPhone)}
            style={atoms.grow}
          />
        ) : null}
      </View>
      {next ? (
        <KitButton
          label={next.label}
          busy={action === 'step'}
          onPress={() => act('step', () => riderDispatchService.updateAssignment(scope, id, next.to))}
          style={styles.next}
        />
      ) : null}
    </KitSectionCard>
  );
}

/** What was pressed at the wrong address is put right here: the card with the true one is back. */
function Brought({ scope, delivery }: { scope: BranchScope; delivery: RiderAssignment }) {
  const { action, act } = useAction<'undo'>(sayFailure('This was not saved.'));
  const { id, address, customerName, orderNumber, completedAt } = delivery;
  const say = useVisibleText();
  return (
    <View style={atoms.lineMd}>
      <View style={atoms.words}>
        <AppText translate={!address} style={atoms.semibold}>
          {placeText(delivery)}
        </AppText>
        <AppText translate={false} muted variant="caption">
          {[customerName, orderNumber, completedAt && say(nearTimeText(completedAt))]
            .filter(Boolean)
            .join(' · ')}
        </AppText>
      </View>
      <KitButton
        compact
        tone="quiet"
        label="Not given yet"
        busy={action !== null}
        onPress={() => act('undo', () => riderDispatchService.undoDelivered(scope, id))}
      />
    </View>
  );
}

const styles = StyleSheet.create({
  name: { fontSize: fontSize.subtitle, fontWeight: fontWeight.bold },
  place: { fontSize: 22, lineHeight: 28, fontWeight: fontWeight.bold },
  collect: { fontSize: 18, fontWeight: fontWeight.bold, marginVertical: spacing.xs },
  old: {
    fontSize: fontSize.subtitle,
    fontWeight: fontWeight.bold,
    color: colors.warning,
    textAlign: 'center',
  },
  next: { minHeight: 56, marginTop: spacing.sm },
});
