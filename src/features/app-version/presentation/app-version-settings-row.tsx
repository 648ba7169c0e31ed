import settingsInfo from '#assets/images/settings-info.svg';
import { installedAppVersionProvider } from '#core/config/installed-app-version.ts';
import { useValue } from '#runtime/providers/index.ts';
import { CorvaneSettingsRow } from '#shared/ui/cells/corvane-settings-row.tsx';

/** Shows the installed version, for the settings pages of customers and technicians. */
export function AppVersionSettingsRow() {
  const version = useValue(installedAppVersionProvider);
  const value = version.match({
    value: (installed) =>
      installed ? `${installed.versionName} · Build ${installed.buildNumber}` : '暂时无法读取',
    error: () => '暂时无法读取',
    loading: () => '读取中…',
  });
  return (
    <CorvaneSettingsRow
      title="App 版本"
      value={value}
      icon="info"
      iconAsset={settingsInfo}
      iconFilled
      tone="gray"
      testId="installedAppVersion"
    />
  );
}
