/*
 * Lets the owner start a business from one workbook: get the template, choose a filled file, tick
 * what to take over, review the changes and save. Picking a file only reads it into state; the
 * ticked parts go to setupImport when the review opens, and the outcome comes back through
 * onSaved. The book in state carries the steps: without it there is neither a review card nor a
 * review window. After a save it is dropped and the result takes its place.
 */
import { useState } from 'react';
import { View } from 'react-native';
import { useSaidAction } from '@/apps/korvel/components/forms/useSaidAction';
import { FileReviewModal } from '@/apps/korvel/components/imports/FileReviewModal';
import { useVerifiedKorvelSession } from '@/apps/korvel/components/session/KorvelAccessProvider';
import { Outcome } from '@/apps/korvel/components/settings/SettingRows';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { type FileResult, issueText } from '@/apps/korvel/services/imports/fileImport';
import { TABLE_FILE_TYPES } from '@/apps/korvel/services/imports/readTables';
import { exportBook } from '@/apps/korvel/services/printing/tableExports';
import { isOwnerHere } from '@/apps/korvel/services/session/rights/isOwnerHere';
import { setupImport } from '@/apps/korvel/services/setupImport/setupImport';
import { SETUP_SCOPES } from '@/apps/korvel/services/setupImport/setupScopes';
import {
  buildSetupTemplate,
  readSetupWorkbook,
  type SetupScope,
  type SetupWorkbook,
} from '@/apps/korvel/services/setupImport/setupWorkbook';
import { pickFile } from '@/platform/storage/pickFile';
import { fillText } from '@/platform/values/filledText';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { CheckRow } from '@/ui/forms/CheckRow';
import { KitButton } from '@/ui/kit/KitButton';
import { KitSectionCard } from '@/ui/kit/KitSectionCard';
import { useVisibleText } from '@/ui/language/useVisibleText';
import { SettingsPage } from './SettingsPage';
import { PreparedSetups } from './setup/PreparedSetups';

/**
 * The issues of a finished import are cut off here and the rest is counted: 11 issues give 8 lines
 * and "and 3 more".
 */
const SHOWN_ISSUES = 8;

/**
 * The import and the prepared setups are mounted only for an owner. A session that is not there is
 * treated like that of somebody else, and the same card explains why. The session also serves as
 * the branch to import into.
 */
export function SetupImportTab() {
  const session = useVerifiedKorvelSession();
  return (
    <SettingsPage>
      {session && isOwnerHere(session.role) ? (
        <>
          <SetupImport branch={session} />
          <PreparedSetups session={session} />
        </>
      ) : (
        <KitSectionCard title="Owner access required">
          <AppText muted>Only the business owner can import a setup workbook.</AppText>
        </KitSectionCard>
      )}
    </SettingsPage>
  );
}

/** Nothing is written before the owner has seen what a workbook holds. */
function SetupImport({ branch }: { branch: BranchScope }) {
  // Needed where a text is put together here and shown with translate={false}, or joined with a
  // number, as in the labels of the ticks.
  const say = useVisibleText();
  // The workbook as it was read, with the name of its file. Undefined means that none is chosen,
  // which is also how Cancel ends the review.
  const [book, setBook] = useState<SetupWorkbook & { name: string }>();
  // The scopes that are ticked. One that is unticked and ticked again goes to the end, so the
  // order need not be that of SETUP_SCOPES.
  const [chosen, setChosen] = useState<readonly SetupScope[]>([]);
  // Opens the review window, but only together with a book. Closing the window without saving
  // resets this alone, so book and ticks are still there for another try.
  const [isReviewed, setReviewed] = useState(false);
  const [result, setResult] = useState<FileResult>();
  // One action for both buttons: while either runs both are locked, and only the running one shows
  // as busy.
  const { action, act, failure } = useSaidAction<'template' | 'pick'>();

  const pick = () =>
    act('pick', async () => {
      const picked = await pickFile(TABLE_FILE_TYPES);
      // Nothing was picked: an earlier book, its ticks and the last result stay as they are.
      if (!picked) return;
      // Read before any state is set. If this throws, the earlier book remains with the ticks that
      // belong to it.
      const read = readSetupWorkbook(picked.name, picked.bytes);
      setBook({ ...read, name: picked.name });
      // Ticks each scope that has rows: with 12, 0 and 3 rows the first and the third are ticked.
      // The old ticks must go, as they were made for another workbook.
      setChosen(SETUP_SCOPES.flatMap(([scope]) => (read.rows[scope].length > 0 ? [scope] : [])));
      // Takes away the "Import applied" card of an earlier file, which would otherwise seem to
      // speak of the new one.
      setResult(undefined);
    });

  // The scopes to draw a tick for. It comes from the rows and not from `chosen`, so an unticked
  // scope stays in the list and can be ticked again. If nothing is found nothing is ticked either,
  // and the button to the review stays locked.
  const found = book ? SETUP_SCOPES.filter(([scope]) => book.rows[scope].length > 0) : [];
  return (
    <>
      <KitSectionCard title="One workbook for a start">
        <View style={atoms.gapMd}>
          <AppText muted>
            Fill in the template, or choose a file that you have: columns are known by their usual names.
            Leave SKU and barcode blank for automatic codes.
          </AppText>
          <View style={atoms.wrap}>
            <KitButton
              compact
              label="Choose a filled workbook"
              busy={action === 'pick'}
              disabled={action !== null}
              onPress={pick}
            />
            <KitButton
              compact
              tone="secondary"
              label="Download template"
              busy={action === 'template'}
              disabled={action !== null}
              onPress={() =>
                act('template', async () =>
                  exportBook('Korvel-Universal-Setup-Import', await buildSetupTemplate()),
                )
              }
            />
          </View>
          <Outcome text={failure} isGood={false} />
        </View>
      </KitSectionCard>
      {book ? (
        <KitSectionCard title="Review before saving">
          <View style={atoms.gapMd}>
            <AppText translate={false} style={atoms.semibold}>
              {book.name}
            </AppText>
            {found.length === 0 ? <AppText muted>Nothing in it could be read.</AppText> : null}
            <View>
              {found.map(([scope, label]) => (
                <CheckRow
                  key={scope}
                  label={`${say(label)} · ${book.rows[scope].length}`}
                  checked={chosen.includes(scope)}
                  onChange={(isOn) =>
                    setChosen(isOn ? [...chosen, scope] : chosen.filter((other) => other !== scope))
                  }
                />
              ))}
            </View>
            {book.ignored.length > 0 ? (
              <AppText muted>
                {fillText('Sheets that were not understood: {names}', { names: book.ignored.join(', ') })}
              </AppText>
            ) : null}
            {book.issues.map((issue) => (
              <AppText key={issue.sheet} translate={false} style={atoms.danger}>
                {issueText(issue, say)}
              </AppText>
            ))}
            <View style={atoms.wrap}>
              <KitButton
                label="See what would change"
                disabled={chosen.length === 0}
                onPress={() => setReviewed(true)}
              />
              <KitButton tone="quiet" label="Cancel" onPress={() => setBook(undefined)} />
            </View>
          </View>
        </KitSectionCard>
      ) : null}
      {book && isReviewed ? (
        <FileReviewModal
          title="Review before saving"
          fileName={book.name}
          open={() => setupImport(branch, book, chosen)}
          onSaved={(saved) => {
            setResult(saved);
            // Has to be reset along with the book. Were it left true, the review window would open
            // by itself as soon as the next workbook was picked, before anybody had seen its
            // ticks.
            setReviewed(false);
            // Removes the review card, so the workbook just saved cannot be sent through again
            // from there. To import it once more it has to be picked again.
            setBook(undefined);
          }}
          onClose={() => setReviewed(false)}
        />
      ) : null}
      {result ? (
        <KitSectionCard title="Import applied">
          <View style={atoms.gapSm}>
            <AppText>
              {fillText('{added} added · {updated} updated', {
                added: result.added,
                updated: result.updated,
              })}
            </AppText>
            {result.issues.slice(0, SHOWN_ISSUES).map((issue) => (
              <AppText key={issueText(issue)} translate={false} style={atoms.danger}>
                {issueText(issue, say)}
              </AppText>
            ))}
            {result.issues.length > SHOWN_ISSUES ? (
              <AppText muted>
                {fillText('and {count} more', { count: result.issues.length - SHOWN_ISSUES })}
              </AppText>
            ) : null}
          </View>
        </KitSectionCard>
      ) : null}
    </>
  );
}
