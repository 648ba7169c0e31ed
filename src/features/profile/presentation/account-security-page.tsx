/*
 * Offers three ways on from the security settings: bindings, password and cancellation. Bindings
 * and cancellation open their pages directly, while the password entry first fetches the bindings
 * and lets them decide which page comes next. The rows share one small cell component that fixes
 * their height and icon style.
 */
import phonePicture from '#assets/auth/phone-login.svg';
import cancelPicture from '#assets/images/settings-cancel.svg';
import passwordPicture from '#assets/images/settings-permission.svg';
import { useRoute } from '#runtime/navigation/index.ts';
import { useProviders } from '#runtime/providers/index.ts';
import { useAction } from '#shared/ui/buttons/use-action.ts';
import { CorvaneDisclosureCell } from '#shared/ui/cells/corvane-disclosure-cell.tsx';
import { CorvaneSettingsPage } from '#shared/ui/cells/corvane-settings-page.tsx';
import { CorvaneDividedRows } from '#shared/ui/surfaces/corvane-divided-rows.tsx';
import { CorvaneSurfaceCard } from '#shared/ui/surfaces/corvane-surface-card.tsx';
import { accountBindingsProvider } from '../application/account-bindings.ts';
import { maskedPhone, plainPhone } from '../domain/masked-phone.ts';
import { openAccountBindings, openAccountCancellation, openPasswordChange } from '../routes.ts';
import { CorvaneAccountIcon } from './corvane-account-icon.tsx';

/** How the account is reached and protected, and the way to close it. */
export function AccountSecurityPage() {
  const providers = useProviders();
  const route = useRoute();

  // A new password takes a code, which needs a number or an address to go to.
  const changePassword = useAction(async () => {
    // Refreshes instead of reading a held value, so a number or address bound a moment ago counts.
    // If this throws, no page opens.
    const bindings = await providers.refresh(accountBindingsProvider);
    // A number of only blanks trims to '' and counts as missing.
    const phone = bindings.phone?.trim();
    // The address is passed on as it is, so '' is turned into undefined here; the phone gets the
    // same treatment in the call below.
    const email = bindings.email?.trim() || undefined;
    // One of the two is enough, and the missing one goes along as undefined. With neither there is
    // nowhere to send a code, so the person lands on the bindings page to add one first.
    if (phone || email) {
      await openPasswordChange(route, {
        maskedPhone: phone ? maskedPhone(phone, plainPhone) : undefined,
        email,
      });
    } else await openAccountBindings(route);
  });

  return (
    <CorvaneSettingsPage title="账号与安全">
      <CorvaneSurfaceCard>
        <CorvaneDividedRows indent={72}>
          <SecurityCell
            title="账号绑定"
            picture={phonePicture}
            onTap={() => void openAccountBindings(route)}
            testId="profileAccountBindingsEntry"
          />
          <SecurityCell
            title="修改密码"
            picture={passwordPicture}
            value={changePassword.isBusy ? '加载中' : ''}
            onTap={() => void changePassword.run()}
            testId="accountSecurityPassword"
          />
          <SecurityCell
            title="注销账号"
            picture={cancelPicture}
            onTap={() => void openAccountCancellation(route)}
            testId="accountSecurityCancellation"
          />
        </CorvaneDividedRows>
      </CorvaneSurfaceCard>
    </CorvaneSettingsPage>
  );
}

/**
 * Apart from the picture, these go straight to the disclosure cell, so their names must match its
 * props.
 */
interface SecurityCellProps {
  title: string;
  picture: string;
  /**
   * Text at the end of the row; the password row uses it to say that the bindings are loading.
   */
  value?: string;
  onTap: () => void;
  testId: string;
}

/**
 * Takes the picture out and spreads the rest. The height and the icon come after the spread, so a
 * caller can't override them.
 */
const SecurityCell = ({ picture, ...cell }: SecurityCellProps) => (
  <CorvaneDisclosureCell
    {...cell}
    minTileHeight={72}
    leading={<CorvaneAccountIcon filled asset={picture} />}
  />
);
