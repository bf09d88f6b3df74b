import { useState } from 'react';
import { View } from 'react-native';
import { useSaidAction } from '@/apps/korvel/components/forms/useSaidAction';
import { issueText } from '@/apps/korvel/services/imports/fileImport';
import { TABLE_FILE_TYPES } from '@/apps/korvel/services/imports/readTables';
import {
  type OpenedSetupCode,
  setupImportService,
} from '@/apps/korvel/services/setupImport/setupImportService';
import { SETUP_SCOPES } from '@/apps/korvel/services/setupImport/setupScopes';
import { readSetupWorkbook, type SetupWorkbook } from '@/apps/korvel/services/setupImport/setupWorkbook';
import { pickFile } from '@/platform/storage/pickFile';
import { fillText } from '@/platform/values/filledText';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { TextField } from '@/ui/forms/TextField';
import { KitButton } from '@/ui/kit/KitButton';
import { useVisibleText } from '@/ui/language/useVisibleText';
import { SignInCard, useSignInAccent } from './SignInCard';

/** Takes data from somebody who prepares a shop: they have its owner's code, and no account there. */
export function SendSetupScreen() {
  const accent = useSignInAccent();
  const say = useVisibleText();
  const [code, setCode] = useState('');
  const [opened, setOpened] = useState<OpenedSetupCode>();
  const [book, setBook] = useState<SetupWorkbook & { name: string }>();
  const [isSent, setSent] = useState(false);
  const { action, act, failure } = useSaidAction<'open' | 'pick' | 'send'>();
  const problem = failure ? (
    <AppText aria-live="polite" style={atoms.danger}>
      {failure}
    </AppText>
  ) : null;

  if (isSent && opened) {
    return (
      <SignInCard
        title="Sent for approval"
        text={fillText('The owner of {business} now sees what it would change, and decides.', {
          business: opened.businessName,
        })}
      >
        <AppText muted>The code is used up. For another workbook, ask for a new one.</AppText>
      </SignInCard>
    );
  }

  if (!opened) {
    const open = () => act('open', async () => setOpened(await setupImportService.openCode(code)));
    return (
      <SignInCard
        title="Send a prepared setup"
        text="Type the one-time code that the owner of the shop has given you."
      >
        <TextField
          label="One-time code"
          autoCapitalize="characters"
          autoCorrect={false}
          autoComplete="off"
          value={code}
          onChangeText={setCode}
          onSubmitEditing={() => void open()}
        />
        {problem}
        <KitButton
          accent={accent}
          label="Continue"
          busy={action === 'open'}
          disabled={code.trim() === ''}
          onPress={() => void open()}
        />
      </SignInCard>
    );
  }

  const found = SETUP_SCOPES.filter(([scope]) => book?.rows[scope].length);
  const allowed = found.filter(([scope]) => opened.scopes.includes(scope));
  const notTaken = [...new Set(allowed.flatMap(([scope]) => book?.notTaken[scope] ?? []))];
  const pick = () =>
    act('pick', async () => {
      const picked = await pickFile(TABLE_FILE_TYPES);
      if (picked) setBook({ ...readSetupWorkbook(picked.name, picked.bytes), name: picked.name });
    });
  const send = () =>
    act('send', async () => {
      if (!book) return;
      await setupImportService.stage(code, book.name, book, opened.scopes);
      setSent(true);
    });
  return (
    <SignInCard
      title="Send a prepared setup"
      text={fillText('For {business}, {branch}', {
        business: opened.businessName,
        branch: opened.branchName,
      })}
    >
      <AppText muted>
        {fillText('The owner takes: {names}', {
          names: SETUP_SCOPES.filter(([scope]) => opened.scopes.includes(scope))
            .map(([, label]) => say(label))
            .join(', '),
        })}
      </AppText>
      {book ? (
        <View style={atoms.gapXs}>
          <AppText translate={false} style={atoms.semibold}>
            {book.name}
          </AppText>
          {found.map(([scope, label]) => (
            <AppText key={scope} muted={!opened.scopes.includes(scope)}>
              {`${say(label)} · ${book.rows[scope].length}`}
              {opened.scopes.includes(scope) ? '' : ` · ${say('is not sent')}`}
            </AppText>
          ))}
          {found.length === 0 ? <AppText muted>Nothing in it could be read.</AppText> : null}
          {book.ignored.length > 0 ? (
            <AppText muted>
              {fillText('Sheets that were not understood: {names}', { names: book.ignored.join(', ') })}
            </AppText>
          ) : null}
          {notTaken.length > 0 ? (
            <AppText>{fillText('Not taken: {names}', { names: notTaken.join(', ') })}</AppText>
          ) : null}
          {book.issues.map((issue) => (
            <AppText key={issue.sheet} translate={false} style={atoms.danger}>
              {issueText(issue, say)}
            </AppText>
          ))}
        </View>
      ) : null}
      {problem}
      <KitButton
        accent={accent}
        tone={allowed.length > 0 ? 'secondary' : 'primary'}
        label={book ? 'Choose another workbook' : 'Choose a filled workbook'}
        busy={action === 'pick'}
        disabled={action !== null}
        onPress={() => void pick()}
      />
      {allowed.length > 0 ? (
        <KitButton
          accent={accent}
          label="Send for approval"
          busy={action === 'send'}
          disabled={action !== null}
          onPress={() => void send()}
        />
      ) : null}
    </SignInCard>
  );
}
