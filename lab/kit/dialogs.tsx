/*
 * Opens dialogs, sheets and permission notices from a row of buttons and prints what came back. A
 * table maps a button label to a function that opens something and returns a promise; the press
 * handler awaits that promise and hands its value to the outcome. Some entries call a helper with
 * the current route, others push an element of this module onto it. The pushed dialogs close
 * themselves through the route they obtain from the hook.
 */
import { useRoute } from '#runtime/navigation/index.ts';
import { CorvaneButton } from '#shared/ui/buttons/corvane-button.tsx';
import { CorvaneAlertDialog } from '#shared/ui/dialogs/corvane-alert-dialog.tsx';
import { CorvaneDialog } from '#shared/ui/dialogs/corvane-dialog.tsx';
import { showCorvaneConfirmDialog } from '#shared/ui/dialogs/show-corvane-confirm-dialog.tsx';
import { showCorvaneConsentDialog } from '#shared/ui/dialogs/show-corvane-consent-dialog.tsx';
import { showCorvaneCupertinoActionSheet } from '#shared/ui/dialogs/show-corvane-cupertino-action-sheet.tsx';
import { CorvaneIcon } from '#shared/ui/icons/corvane-icon.tsx';
import { showPermissionExplanation } from '#shared/ui/permissions/show-permission-explanation.tsx';
import { withPermissionPurposeNotice } from '#shared/ui/permissions/with-permission-purpose-notice.tsx';
import { CorvaneBottomSheet } from '#shared/ui/sheets/corvane-bottom-sheet.tsx';
import { CorvaneText } from '#shared/ui/text/corvane-text.tsx';
import { type KitSection, Sample, useOutcome } from './kit-page.tsx';

/**
 * The opening height of 0.6 lies between the two limits, leaving room to drag either way. The keys
 * iterator has to be spread into an array before it can be mapped; it yields 0 to 29, hence the
 * plus one for rows labelled 1 to 30.
 */
const DraggableSheet = () => (
  <CorvaneBottomSheet title="服务说明" hasHandle height={0.6} heights={{ min: 0.45, max: 0.9 }}>
    {[...Array(30).keys()].map((row) => (
      <CorvaneText key={row} as="p" variant="body">{`第 ${row + 1} 条`}</CorvaneText>
    ))}
  </CorvaneBottomSheet>
);

/**
 * Shared by both permission entries, so they can be compared with identical wording.
 */
const cameraPurpose = '用于拍摄动态照片，并在你确认发布后展示。拒绝后可从相册选择照片。';

function Dialogs() {
  const route = useRoute();
  const [outcome, show] = useOutcome();

  // A key is the button's label and its React key as well, so labels must be unique, and their
  // order here is the order of the buttons. Results differ in type from entry to entry, which is
  // why the promises are typed as unknown.
  const openings: Record<string, () => Promise<unknown>> = {
    确认: () =>
      showCorvaneConfirmDialog(route, '去设置', '需要位置权限', {
        message: '打开位置权限后，可以查找附近的技师并计算服务距离。',
      }),
    删除: () =>
      showCorvaneConfirmDialog(route, '删除', '删除这条动态？', {
        message: '删除后不能恢复。',
        destructive: true,
      }),
    协议: () =>
      showCorvaneConsentDialog(route, '请阅读并同意《用户协议》和《隐私政策》，我们会按照协议保护你的信息。'),
    三个按钮: () => route.push(<ThreeButtons />, { kind: 'dialog' }),
    通知: () => route.push(<Notice />, { kind: 'dialog' }),
    操作表: () =>
      showCorvaneCupertinoActionSheet(route, [
        { value: 'save', label: '保存图片' },
        { value: 'forward', label: '转发给朋友' },
        { value: 'delete', label: '删除', destructive: true },
      ]),
    有标题的操作表: () =>
      showCorvaneCupertinoActionSheet(route, [{ value: 'amap', label: '高德地图' }], {
        title: '选择地图',
        message: '将打开其他应用进行导航',
      }),
    可拖动的面板: () => route.push(<DraggableSheet />, { kind: 'sheet', name: 'draggableSheet' }),
    权限说明: () => showPermissionExplanation(route, '相机', cameraPurpose),
    // The last argument takes the place of a real permission request: it stays pending for three
    // seconds and then resolves with no value, long enough to see what is displayed meanwhile.
    权限用途: () =>
      withPermissionPurposeNotice(
        route,
        '相机',
        cameraPurpose,
        () => new Promise((resolve) => setTimeout(resolve, 3_000)),
      ),
  };

  // The outcome changes once the opened item's promise has resolved. Until then, or if it rejects,
  // the previous result stays visible.
  return (
    <>
      <Sample name="outcome">{outcome}</Sample>
      <Sample name="dialogs and sheets">
        {Object.entries(openings).map(([label, open]) => (
          <CorvaneButton
            key={label}
            type="outlined"
            label={label}
            onPressed={async () => show(await open())}
          />
        ))}
      </Sample>
    </>
  );
}

/**
 * The three buttons share one handler that closes without a value, so the outcome does not reveal
 * which was pressed. The arrow function keeps any argument of the press from reaching close.
 */
function ThreeButtons() {
  const route = useRoute();
  const close = () => route.close();
  return (
    <CorvaneDialog
      title="选择退款方式"
      actions={['原路退回', '转为余额', '再想想'].map((label) => (
        <CorvaneButton key={label} type="outlined" label={label} onPressed={close} />
      ))}
    >
      三个按钮平分宽度。
    </CorvaneDialog>
  );
}

/**
 * Like the dialog above, it reads the route inside the pushed element, so the opener has no
 * callback to pass in.
 */
function Notice() {
  const route = useRoute();
  return (
    <CorvaneAlertDialog
      icon={<CorvaneIcon icon="success" size={42} />}
      title="支付成功"
      actions={<CorvaneButton label="查看订单" onPressed={() => route.close()} />}
    >
      订单 2027010100042 已进入待接单，请等待技师确认。
    </CorvaneAlertDialog>
  );
}

export const dialogsSection: KitSection = { id: 'dialogs', title: '对话框与操作表', Pieces: Dialogs };
