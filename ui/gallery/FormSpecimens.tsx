import { useState } from 'react';
import { View } from 'react-native';
import { AppText } from '@/ui/AppText';
import { AdaptiveOptionSelector } from '@/ui/forms/AdaptiveOptionSelector';
import { CheckRow } from '@/ui/forms/CheckRow';
import { DateInput } from '@/ui/forms/DateInput';
import { InlineSelect } from '@/ui/forms/InlineSelect';
import { KeyboardSafeFormModal } from '@/ui/forms/KeyboardSafeFormModal';
import { TextField } from '@/ui/forms/TextField';
import { TimeDropdown } from '@/ui/forms/TimeDropdown';
import { KitButton } from '@/ui/kit/KitButton';
import { KitStatusChip } from '@/ui/kit/KitStatusChip';
import { Chapter, Row, Specimen } from './Specimen';

const payments = [
  { key: 'cash', label: 'Cash', description: 'Counted into the drawer' },
  { key: 'gcash', label: 'GCash', description: 'Scan or send' },
  { key: 'maya', label: 'Maya' },
  { key: 'card', label: 'Card' },
  { key: 'utang', label: 'Utang', description: 'Listed on the customer’s balance' },
];
const manyOptions = Array.from({ length: 800 }, (_, index) => ({
  key: `p${index}`,
  label: `Produkto ${index + 1}`,
}));

function TextFields() {
  const [name, setName] = useState('');
  return (
    <Specimen name="Text fields">
      <TextField label="Name" required value={name} onChangeText={setName} placeholder="Juan dela Cruz" />
      <TextField label="Email" value="nena@" error="This is no e-mail address." />
      <TextField label="Price" value="17.00" hint="What the customer pays." inputMode="decimal" />
      <TextField label="Notes" multiline placeholder="Anything to remember" />
      <TextField label="Branch" value="Divisoria" disabled />
    </Specimen>
  );
}

function Dates() {
  const [date, setDate] = useState('2024-02-29');
  const [empty, setEmpty] = useState('');
  return (
    <>
      <Specimen name="Dates: leap day, none, no date, a year outside the list">
        <Row>
          <DateInput label="Date" value={date} onChange={setDate} required />
          <DateInput label="To" value={empty} onChange={setEmpty} />
          <DateInput label="From" value="2023-02-29" onChange={setEmpty} allowClear={false} />
          <DateInput value="1850-07-04" onChange={setEmpty} />
        </Row>
      </Specimen>
      <Specimen name="Dates, compact and micro">
        <Row>
          <DateInput label="From" value={date} onChange={setDate} compact />
          <DateInput label="To" value={empty} onChange={setEmpty} compact />
          <DateInput value={date} onChange={setDate} micro compact />
          <DateInput label="Date" value={date} onChange={setDate} micro required />
        </Row>
      </Specimen>
    </>
  );
}

function Times() {
  const [time, setTime] = useState('09:05');
  const [empty, setEmpty] = useState('');
  return (
    <Specimen name="Times">
      <Row>
        <TimeDropdown label="Time" value={time} onChange={setTime} />
        <TimeDropdown label="Time" value={empty} onChange={setEmpty} />
        <TimeDropdown label="Time" value={time} onChange={setTime} compact />
        <TimeDropdown value={empty} onChange={setEmpty} compact allowClear={false} />
        <TimeDropdown label="Time" value="7:30" onChange={setEmpty} />
        <TimeDropdown label="Time" value="7:30" onChange={setEmpty} compact placeholder="" />
      </Row>
    </Specimen>
  );
}

function Selectors() {
  const [one, setOne] = useState('gcash');
  const [several, setSeveral] = useState(['cash', 'utang']);
  const [made, setMade] = useState(payments);
  const [inline, setInline] = useState('cash');
  return (
    <>
      <Specimen name="Selectors: one, several, none, creating, compact, disabled, 800 options, many chosen">
        <AdaptiveOptionSelector options={payments} selectedKey={one} onSelect={setOne} />
        <AdaptiveOptionSelector options={payments} selectedKeys={several} onSelectionChange={setSeveral} />
        <AdaptiveOptionSelector
          options={made}
          selectedKey=""
          allowCreate
          onCreateOption={(label) => setMade([...made, { key: label, label }])}
        />
        <Row>
          <AdaptiveOptionSelector options={payments} selectedKey={one} onSelect={setOne} compact />
        </Row>
        <AdaptiveOptionSelector options={payments} selectedKey="cash" disabled />
        <AdaptiveOptionSelector options={manyOptions} selectedKey="p3" />
        <AdaptiveOptionSelector options={manyOptions} selectedKeys={['p1', 'p2', 'p3']} />
      </Specimen>
      <Specimen name="Inline selects">
        <Row>
          <InlineSelect options={payments} selectedKey={inline} onSelect={setInline} />
          <InlineSelect options={payments} selectedKey={inline} onSelect={setInline} compact minWidth={120} />
          <InlineSelect options={[]} selectedKey="" onSelect={setInline} />
        </Row>
      </Specimen>
    </>
  );
}

function CheckRows() {
  const [checked, setChecked] = useState(true);
  return (
    <Specimen name="Check row">
      <CheckRow label="Remember my email" checked={checked} onChange={setChecked} />
    </Specimen>
  );
}

function FormModals() {
  const [shown, setShown] = useState<'default' | 'floating' | 'fixed' | null>(null);
  const close = () => setShown(null);
  return (
    <Specimen name="Form frames">
      <Row>
        <KitButton label="Edit" tone="secondary" onPress={() => setShown('default')} />
        <KitButton label="Edit" tone="secondary" onPress={() => setShown('floating')} />
        <KitButton label="View" tone="secondary" onPress={() => setShown('fixed')} />
      </Row>
      <KeyboardSafeFormModal
        visible={shown !== null}
        alwaysFloating={shown === 'floating'}
        centered={shown === 'floating'}
        scrollEnabled={shown !== 'fixed'}
        headerRight={shown === 'fixed' ? <KitStatusChip label="Paid" tone="success" /> : undefined}
        title="Product"
        subtitle="Description"
        onClose={close}
        pinnedHeader={<AppText muted>Inventory</AppText>}
        footer={
          <View style={{ flexDirection: 'row', justifyContent: 'flex-end', gap: 8 }}>
            <KitButton label="Cancel" tone="secondary" compact onPress={close} />
            <KitButton label="Save" compact onPress={close} />
          </View>
        }
      >
        <TextField label="Name" value="Pancit Canton" />
        <TextField label="Price" value="17.00" inputMode="decimal" />
        <DateInput label="Date" value="" onChange={close} />
        <AdaptiveOptionSelector options={payments} selectedKey="cash" />
      </KeyboardSafeFormModal>
    </Specimen>
  );
}

export function FormSpecimens() {
  return (
    <Chapter title="Forms">
      <TextFields />
      <Dates />
      <Times />
      <Selectors />
      <CheckRows />
      <FormModals />
    </Chapter>
  );
}
