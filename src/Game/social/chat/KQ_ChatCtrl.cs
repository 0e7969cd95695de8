using static P6NetCommon.GROUP_TYPE;

namespace Orvane.Game;

/// <summary>The chat window, which registers itself with the screen when it is created.</summary>
public partial class KQ_ChatCtrl : KQ_SimpleComp, ILiveView
{
    private const int AreaNumbers = 100_000;
    private const float SecondsBetweenAges = 20;

    /// <summary>How far the layout keeps the window from the screen's edge.</summary>
    private const float EdgeGap = 8;

    [Needed]
    public TextField m_vChatInput = null!;

    [Needed]
    public Table m_vTable = null!;

    [Needed]
    public ScrollView m_vScroll = null!;

    /// <summary>Shown in place of no lines.</summary>
    [Needed]
    public SceneObject m_vEmpty = null!;

    [Needed]
    public SceneObject m_vSendServerButton = null!;

    [Needed]
    public SceneObject m_vSendNormalButton = null!;

    [Needed]
    public SceneObject m_vChangeChannelButton = null!;

    [Needed]
    public Label m_vServerMessageCostLabel = null!;

    /// <summary>The tabs, by group; the last one is for whispers.</summary>
    [Needed]
    public Button[] m_vSelectBigButton = [];

    /// <summary>The groups that can be written to, by group.</summary>
    [Needed]
    public Button[] m_vFilterButton = [];

    /// <summary>Holds them, and slides in.</summary>
    [Needed]
    public SceneObject m_vInputTabButton = null!;

    [Needed]
    public SceneObject m_vCurrentFilterButton = null!;

    [Needed]
    public Label m_vCurrentFilterLabel = null!;

    [Needed]
    public Label[] m_vChannelChatlabels = [];

    [Needed]
    public Label[] m_vLocalChatLabels = [];

    /// <summary>By group.</summary>
    public Colour[] m_vInputBackColor = [];

    /// <summary>The ways out, of which the smithy shows another.</summary>
    public SceneObject?[]? m_vExitObject;

    public Widget? m_vWindow;

    private readonly List<KQ_ChatItemCtrl> m_lChatItem = [];
    private int m_iServerMessageCost;

    private static KQ_ChattingMGR Manager => KQ_ChattingMGR.a_inst;

    private static GROUP_TYPE ViewGroup => Manager.a_eCurrentChatViewType;

    private static GROUP_TYPE InputGroup => Manager.a_eCurrentChatInputType;

    public void AddShownValues(ref StateHash hash)
    {
        hash.Add(CanWriteTo(CHAT_GUILD));
        WatchRooms(ref hash);
    }

    public void Redraw()
    {
        ResetGroups();
        BigButtonSetting();
        ShowRooms();
        var fScrolled = m_vScroll.Offset;
        if (!a_bWhisperMode)
            UpdateChattingList();
        ScrollTo(fScrolled);
    }

    public void OnClickAllButton() => ViewTypeChanged(KQ_ChatInfo.World);

    public void OnClickAreaButton() => OnOperateTabButton(GAME_ROOM);

    public void OnClickChannelButton() => OnOperateTabButton(CHAT_CHANNEL);

    public void OnClickGuildButton() => OnOperateTabButton(CHAT_GUILD);

    public void OnClickFilterButton() => FilterButtonVisible(!m_vInputTabButton.Active);

    public void OnClickAreaInputTabButton() => OnOperateInputButton(GAME_ROOM);

    public void OnClickChannelInputTabButton() => OnOperateInputButton(CHAT_CHANNEL);

    public void OnClickGuildInputTabButton() => OnOperateInputButton(CHAT_GUILD);

    public void OnClickAllInputTabButton() => OnOperateInputButton(KQ_ChatInfo.World);

    public void OnOperateTabButton(GROUP_TYPE eGroup)
    {
        InputTypeChanged(eGroup);
        ViewTypeChanged(eGroup);
    }

    /// <summary>Alone of all ways to another group it takes a begun line there.</summary>
    public void OnOperateInputButton(GROUP_TYPE eGroup)
    {
        if (m_vChatInput.Text != "")
            a_vReaders = (eGroup, 0);
        InputTypeChanged(eGroup);
        ViewTypeChanged(eGroup == KQ_ChatInfo.World || ViewGroup == KQ_ChatInfo.World ? ViewGroup : eGroup);
    }

    public void ViewTypeChanged(GROUP_TYPE eGroup)
    {
        Manager.a_eCurrentChatViewType = eGroup;
        DisableWhisperMode();
        BigButtonSetting();
        UpdateChattingList();
    }

    public void InputTypeChanged(GROUP_TYPE eGroup)
    {
        Manager.a_eCurrentChatInputType = eGroup;
        DisableWhisperMode();
        SetCurrentInputLabel();
    }

    public void BigButtonSetting()
    {
        foreach (var (iGroup, vTab) in m_vSelectBigButton.Index())
            vTab.Chosen = iGroup == (int)ViewGroup;
        m_vChangeChannelButton.SetActive(ViewGroup == CHAT_CHANNEL);
    }

    public void SendButtonSetting()
    {
        m_vSendServerButton.SetActive(!a_bWhisperMode && InputGroup == KQ_ChatInfo.World);
        m_vSendNormalButton.SetActive(!a_bWhisperMode && InputGroup != KQ_ChatInfo.World);
        m_vCurrentFilterButton.SetActive(!a_bWhisperMode);
        m_vSendWhisperButton.SetActive(a_bWhisperMode);
        FilterButtonVisible(false);
    }

    public void SetCurrentInputLabel()
    {
        var iGroupID = HostOf(InputGroup)?.a_iGroupID ?? 0;
        var strKEY = InputGroup switch
        {
            GAME_ROOM => "text_key_chat_local_format",
            CHAT_CHANNEL => ChannelKeyOf(iGroupID),
            CHAT_GUILD => "text_key_chat_guild",
            _ => "text_key_chat_world",
        };
        ResetFormatKEY(m_vCurrentFilterLabel, strKEY, iGroupID % AreaNumbers);
        if ((int)InputGroup < m_vInputBackColor.Length)
            m_vCurrentFilterLabel.Colour = m_vInputBackColor[(int)InputGroup];
    }

    public virtual void ResetChannelLabel(int iChannel)
    {
        foreach (var vLabel in m_vChannelChatlabels)
            ResetFormatKEY(vLabel, ChannelKeyOf(iChannel), iChannel);
        SetCurrentInputLabel();
    }

    public void ResetChannelChatBtnLabel() => ResetChannelLabel(HostOf(CHAT_CHANNEL)?.a_iGroupID ?? 0);

    public void ResetLocalChatBtnLabel()
    {
        var iArea = CanWriteTo(GAME_ROOM) ? (HostOf(GAME_ROOM)?.a_iGroupID ?? 0) % AreaNumbers : 0;
        foreach (var vLabel in m_vLocalChatLabels)
            ResetFormatKEY(vLabel, iArea > 0 ? "text_key_chat_local_format" : "text_key_chat_area", iArea);
    }

    public void FilterButtonVisible(bool bOpen)
    {
        m_vInputTabButton.SetActive(bOpen);
        foreach (var (iGroup, vChoice) in m_vFilterButton.Index())
            vChoice.Chosen = iGroup == (int)InputGroup;
    }

    public void UpdateChattingList()
    {
        DeleteChatItem();
        foreach (var vLine in Manager.a_vChatLog.Where(Lists))
            AddLine(vLine, vLine.a_strWritter == Account.a_strNickName);
        m_vEmpty.SetActive(m_lChatItem.Count == 0);
        ScrollTo(float.MaxValue);
    }

    public void Receive_Output_CHAT(KQ_ChatInfo vInfo)
    {
        // The service's word that a whisper was held back belongs where the whisper would stand.
        var bListed = a_bWhisperMode
            ? a_vSelcetWhisperRoom is { } vRoom
                && (vInfo.a_lPartnerNo == vRoom.a_lTargetNo || vInfo.a_eShowType == SHOW_TYPE.ChatBan)
            : Lists(vInfo);
        if (!bListed)
            return;

        var bOwn = vInfo.a_strWritter == Account.a_strNickName;
        AddLine(vInfo, bOwn);
        if (bOwn && vInfo.a_eShowType == SHOW_TYPE.None)
            ScrollTo(float.MaxValue);
    }

    public void DeleteChatItem()
    {
        foreach (var vItem in m_lChatItem)
            vItem.Owner.DestroyNow();
        m_lChatItem.Clear();
        m_vEmpty.SetActive(false);
    }

    public void Select_Cancel() => m_vChatInput.Text = "";

    public void CloseChatting() => CurrentScreen?.CloseChattingCTRL();

    /// <summary>Closes a small box of its own; false when none was shown.</summary>
    public virtual bool ChildPopupClose()
    {
        if (m_vPopupWhisperInvite.Active)
            CloseWhisperInvite();
        else if (m_vChannelInputPopupScreen.Active)
            CloseSelectChannel();
        else
            return false;
        return true;
    }

    public void ResetExitButton()
    {
        foreach (var vExit in m_vExitObject ?? [])
            vExit.OrNull()?.SetActive(!vExit!.Active);
    }

    /// <summary>
    /// Moves to the right end of a menu's page, and leaves touches and keys to what stands beside it.
    /// </summary>
    public void StandAside(SceneObject vPage)
    {
        if (!m_vWindow.Exists())
            return;

        Owner.Get<TouchArea>().OrNull()?.Enabled = false;
        m_vWindow.Owner.Add<FocusOrder>().IsSidePanel = true;
        foreach (
            var vClose in m_vWindow
                .Owner.FindAll<Button>(alsoInactive: true)
                .Where(vButton => vButton.Shortcut == Key.Escape)
        )
        {
            vClose.Shortcut = default;
        }
        m_vChatInput.AutoFocus = false;
        m_vChatInput.Blur();
        (m_vWindow.AnchorTarget, m_vWindow.Anchor, m_vWindow.Extra) = (vPage, new Vector2(1, 0.5f), Vector2.Zero);
        m_vWindow.Owner.LocalPosition -= Vector3.UnitX * EdgeGap;
        m_vWindow.UpdateAnchor();
    }

    public void OnClickReinforceInfo() =>
        CurrentScreen?.AddDynamicUI(KQ_Constant.m_strReinforceInfoPopupUI, CurrentScreen!.a_vPopupUIs);

    protected override void OnCreate()
    {
        base.OnCreate();
        CurrentScreen?.a_vChattingCTRL = this;
        Initialize();
    }

    /// <summary>
    /// Takes up the view and the input group that the last window had, as far as this screen allows them.
    /// </summary>
    protected virtual void Initialize()
    {
        m_iServerMessageCost = KQ_FormulaData.GetServerMessageCost();
        ResetFormatKEY(m_vServerMessageCostLabel, "text_key_ui_format_magnification_val", m_iServerMessageCost);
        if (!CanWriteTo(GAME_ROOM))
            Manager.ClearLocalChat();
        ResetGroups();
        InputTypeChanged(CanWriteTo(InputGroup) ? InputGroup : CHAT_CHANNEL);
        ResetChannelChatBtnLabel();
        ResetLocalChatBtnLabel();
        ResetWhisperEffect();
        if (ViewGroup == KQ_ChatInfo.Whisper)
            OnWhisperMode();
        else
            ViewTypeChanged(ViewGroup);
        Start(KeepAgesTrue());
    }

    protected override void OnDestroyed()
    {
        KeepBegun();
        CloseRoom();
        base.OnDestroyed();
    }

    /// <summary>
    /// Whoever loses his guild reads on elsewhere. To whom he writes stays his own choice, or what he means for his
    /// guild would reach all.
    /// </summary>
    private void ResetGroups()
    {
        if (!CanWriteTo(ViewGroup))
            Manager.a_eCurrentChatViewType = KQ_ChatInfo.World;
        foreach (var (iGroup, vChoice) in m_vFilterButton.Index())
            vChoice.Usable = m_vSelectBigButton[iGroup].Usable = CanWriteTo((GROUP_TYPE)iGroup);
    }

    private static bool CanWriteTo(GROUP_TYPE eGroup) =>
        eGroup switch
        {
            GAME_ROOM => KQ_UIBase.a_bCanUseNET,
            CHAT_GUILD => Account.a_vGuild != null,
            _ => true,
        };

    // There is no number before the session has logged in.
    private static string ChannelKeyOf(int iChannel) =>
        iChannel > 0 ? "text_key_chat_channel_format" : "text_key_chat_channel";

    private static bool Lists(KQ_ChatInfo vLine) =>
        ViewGroup == KQ_ChatInfo.World || vLine.a_eType == KQ_ChatInfo.World || vLine.a_eType == ViewGroup;

    private static KQ_Session? HostOf(GROUP_TYPE eGroup) =>
        eGroup < KQ_ChatInfo.World ? KQ_ResMGR.a_inst.a_vNetworkCtrl.GetHost(eGroup) : null;

    private void AddLine(KQ_ChatInfo vInfo, bool bOwn)
    {
        if (
            CurrentScreen?.AddItem<KQ_ChatItemCtrl>(KQ_Constant.m_strChatItem, m_vTable.Owner).OrNull() is not { } vItem
        )
        {
            return;
        }
        vItem.Show(vInfo, bOwn);
        m_lChatItem.Add(vItem);
        m_vEmpty.SetActive(false);
    }

    private void ScrollTo(float fOffset)
    {
        m_vTable.RepositionNow();
        m_vScroll.ScrollTo(fOffset);
    }

    private IEnumerator KeepAgesTrue()
    {
        while (true)
        {
            yield return Wait.UnscaledSeconds(SecondsBetweenAges);
            m_lChatItem.ForEach(vItem => vItem.SetTimeLabel());
        }
    }
}
