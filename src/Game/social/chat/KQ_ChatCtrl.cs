using static P6NetCommon.GROUP_TYPE;

namespace Orvane.Game;

/// <summary>The chat window. When it is created, it sets itself as the current screen's chat window.</summary>
public partial class KQ_ChatCtrl : KQ_SimpleComp, ILiveView
{
    // A room's number is the number of the area plus a multiple of this.
    private const int AreaNumbers = 100_000;

    // The time of each message is updated this often.
    private const float SecondsBetweenUpdates = 20;

    // Distance between the window and the edge of the screen.
    private const float EdgeGap = 8;

    // Scrolls to the newest line.
    private const float End = float.MaxValue;

    [Needed]
    public TextField m_vChatInput = null!;

    [Needed]
    public Table m_vTable = null!;

    [Needed]
    public ScrollView m_vScroll = null!;

    /// <summary>Text that is shown if there are no lines.</summary>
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

    /// <summary>Tabs of the window. The index is a <see cref="GROUP_TYPE"/>. The last tab is for whispers.</summary>
    [Needed]
    public Button[] m_vSelectBigButton = [];

    /// <summary>
    /// Buttons with which the player chooses the group they write to. The index is a <see cref="GROUP_TYPE"/>.
    /// </summary>
    [Needed]
    public Button[] m_vFilterButton = [];

    /// <summary>Panel with the buttons of <see cref="m_vFilterButton"/>. It slides in.</summary>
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

    /// <summary>Colours of the groups. The index is a <see cref="GROUP_TYPE"/>.</summary>
    public Colour[] m_vInputBackColor = [];

    /// <summary>Two buttons that close the window, of which one is shown. In the smithy it is the other one.</summary>
    public SceneObject?[]? m_vExitObject;

    public Widget? m_vWindow;

    private readonly List<KQ_ChatItemCtrl> m_lChatItem = [];
    private int m_iServerMessageCost;

    private static KQ_ChattingMGR Manager => KQ_ChattingMGR.a_inst;

    /// <summary>The group whose messages are shown.</summary>
    private static GROUP_TYPE ViewGroup => Manager.a_eCurrentChatViewType;

    /// <summary>The group to which the player writes.</summary>
    private static GROUP_TYPE InputGroup => Manager.a_eCurrentChatInputType;

    public void AddShownValues(ref StateHash hash)
    {
        hash.Add(CanWriteTo(CHAT_GUILD));
        AddRooms(ref hash);
    }

    /// <summary>Shows everything again. The player stays at the same place in the messages.</summary>
    public void Redraw()
    {
        ResetGroups();
        BigButtonSetting();
        ShowRooms();
        var fOffset = m_vScroll.Offset;
        if (!a_bWhisperMode)
            UpdateChattingList();

        ScrollTo(fOffset);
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

    /// <summary>Selects the tab of a group, and writes to that group.</summary>
    public void OnOperateTabButton(GROUP_TYPE eGroup)
    {
        InputTypeChanged(eGroup);
        ViewTypeChanged(eGroup);
    }

    /// <summary>
    /// Writes to another group. A text that the player has begun goes to that group, too. All other ways to change the
    /// group leave the text behind.
    /// </summary>
    public void OnOperateInputButton(GROUP_TYPE eGroup)
    {
        if (m_vChatInput.Text != "")
            a_vReaders = (eGroup, 0);

        InputTypeChanged(eGroup);

        // The tab with all messages shows those of every group, so it can stay.
        var bStaysOnTab = eGroup == KQ_ChatInfo.World || ViewGroup == KQ_ChatInfo.World;
        ViewTypeChanged(bStaysOnTab ? ViewGroup : eGroup);
    }

    /// <summary>Shows the messages of a group.</summary>
    public void ViewTypeChanged(GROUP_TYPE eGroup)
    {
        Manager.a_eCurrentChatViewType = eGroup;
        DisableWhisperMode();
        BigButtonSetting();
        UpdateChattingList();
    }

    /// <summary>Sets the group to which the player writes.</summary>
    public void InputTypeChanged(GROUP_TYPE eGroup)
    {
        Manager.a_eCurrentChatInputType = eGroup;
        DisableWhisperMode();
        SetCurrentInputLabel();
    }

    /// <summary>Marks the selected tab. The tab of the channel also has a button that changes the channel.</summary>
    public void BigButtonSetting()
    {
        for (var i = 0; i < m_vSelectBigButton.Length; i++)
            m_vSelectBigButton[i].Chosen = i == (int)ViewGroup;

        m_vChangeChannelButton.SetActive(ViewGroup == CHAT_CHANNEL);
    }

    /// <summary>Shows the send button for the group: only messages to the whole world cost odin.</summary>
    public void SendButtonSetting()
    {
        var bToWorld = InputGroup == KQ_ChatInfo.World;
        m_vSendServerButton.SetActive(!a_bWhisperMode && bToWorld);
        m_vSendNormalButton.SetActive(!a_bWhisperMode && !bToWorld);
        m_vCurrentFilterButton.SetActive(!a_bWhisperMode);
        m_vSendWhisperButton.SetActive(a_bWhisperMode);
        FilterButtonVisible(bOpen: false);
    }

    /// <summary>Shows the group to which the player writes, in the colour of that group.</summary>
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
        ResetFormatKEY(m_vCurrentFilterLabel, strKEY, ShownNumberOf(iGroupID));

        var iColour = (int)InputGroup;
        if (iColour < m_vInputBackColor.Length)
            m_vCurrentFilterLabel.Colour = m_vInputBackColor[iColour];
    }

    /// <summary>Shows the number of the channel. 0 if it is not known yet.</summary>
    public virtual void ResetChannelLabel(int iChannel)
    {
        foreach (var vLabel in m_vChannelChatlabels)
            ResetFormatKEY(vLabel, ChannelKeyOf(iChannel), iChannel);
        SetCurrentInputLabel();
    }

    /// <summary>Shows the number of the current channel.</summary>
    public void ResetChannelChatBtnLabel() => ResetChannelLabel(HostOf(CHAT_CHANNEL)?.a_iGroupID ?? 0);

    /// <summary>Shows the number of the area, which is the town or field that the player shares with others.</summary>
    public void ResetLocalChatBtnLabel()
    {
        var iArea = CanWriteTo(GAME_ROOM) ? ShownNumberOf(HostOf(GAME_ROOM)?.a_iGroupID ?? 0) : 0;
        foreach (var vLabel in m_vLocalChatLabels)
            ResetFormatKEY(vLabel, iArea > 0 ? "text_key_chat_local_format" : "text_key_chat_area", iArea);
    }

    /// <summary>Opens or closes the panel in which the player chooses the group they write to.</summary>
    public void FilterButtonVisible(bool bOpen)
    {
        m_vInputTabButton.SetActive(bOpen);
        for (var i = 0; i < m_vFilterButton.Length; i++)
            m_vFilterButton[i].Chosen = i == (int)InputGroup;
    }

    /// <summary>Shows all lines of the selected tab, and scrolls to the newest one.</summary>
    public void UpdateChattingList()
    {
        DeleteChatItem();
        foreach (var vLine in Manager.a_vChatLog.Where(IsOnSelectedTab))
            AddLine(vLine, vLine.a_strWritter == Account.a_strNickName);

        m_vEmpty.SetActive(m_lChatItem.Count == 0);
        ScrollTo(End);
    }

    /// <summary>Adds a new line, if it belongs on the selected tab. After an own message, scrolls to the end.</summary>
    public void Receive_Output_CHAT(KQ_ChatInfo vInfo)
    {
        if (!(a_bWhisperMode ? BelongsToOpenRoom(vInfo) : IsOnSelectedTab(vInfo)))
            return;

        var bOwn = vInfo.a_strWritter == Account.a_strNickName;
        AddLine(vInfo, bOwn);
        if (bOwn && vInfo.a_eShowType == SHOW_TYPE.None)
            ScrollTo(End);
    }

    /// <summary>Removes all lines from the window. The chat log keeps them.</summary>
    public void DeleteChatItem()
    {
        foreach (var vItem in m_lChatItem)
            vItem.Owner.DestroyNow();
        m_lChatItem.Clear();
        m_vEmpty.SetActive(false);
    }

    /// <summary>Clears the input field.</summary>
    public void Select_Cancel() => m_vChatInput.Text = "";

    public void CloseChatting() => CurrentScreen?.CloseChattingCTRL();

    /// <summary>Closes the search for a partner or the choice of a channel. Returns false if neither is open.</summary>
    public virtual bool ChildPopupClose()
    {
        if (m_vPopupWhisperInvite.Active)
        {
            CloseWhisperInvite();
            return true;
        }

        if (m_vChannelInputPopupScreen.Active)
        {
            CloseSelectChannel();
            return true;
        }

        return false;
    }

    /// <summary>Switches between the two buttons that close the window.</summary>
    public void ResetExitButton()
    {
        foreach (var vExit in m_vExitObject ?? [])
            vExit.OrNull()?.SetActive(!vExit!.Active);
    }

    /// <summary>
    /// Moves the window to the right end of a menu, so that the player can use both. The menu gets all clicks and keys
    /// that are not meant for the chat.
    /// </summary>
    /// <param name="vPage">The menu beside the window.</param>
    public void MoveBesideMenu(SceneObject vPage)
    {
        if (!m_vWindow.Exists())
            return;

        Owner.Get<TouchArea>().OrNull()?.Enabled = false;
        m_vWindow.Owner.Add<FocusOrder>().IsSidePanel = true;
        foreach (var vButton in m_vWindow.Owner.FindAll<Button>(alsoInactive: true))
        {
            // Escape closes the menu now.
            if (vButton.Shortcut == Key.Escape)
                vButton.Shortcut = default;
        }

        m_vChatInput.AutoFocus = false;
        m_vChatInput.Blur();
        PlaceAtRightEdge(m_vWindow, vPage);
    }

    private static void PlaceAtRightEdge(Widget vWindow, SceneObject vPage)
    {
        vWindow.AnchorTarget = vPage;
        vWindow.Anchor = new Vector2(1, 0.5f);

        // The window becomes as high as the menu. Before, there was a margin above and below it.
        vWindow.Extra = Vector2.Zero;
        vWindow.Owner.LocalPosition -= Vector3.UnitX * EdgeGap;
        vWindow.UpdateAnchor();
    }

    public void OnClickReinforceInfo() =>
        CurrentScreen?.AddDynamicUI(KQ_Constant.m_strReinforceInfoPopupUI, CurrentScreen!.a_vPopupUIs);

    protected override void OnCreate()
    {
        base.OnCreate();
        CurrentScreen?.a_vChattingCTRL = this;
        Initialize();
    }

    /// <summary>Selects the tab and the group that the player used last, as far as this screen has them.</summary>
    protected virtual void Initialize()
    {
        // The player has left the place where others could read local messages.
        if (!CanWriteTo(GAME_ROOM))
            Manager.ClearLocalChat();

        ResetGroups();
        InputTypeChanged(CanWriteTo(InputGroup) ? InputGroup : CHAT_CHANNEL);
        ShowLabelsOfButtons();
        ResetWhisperEffect();
        if (ViewGroup == KQ_ChatInfo.Whisper)
            OnWhisperMode();
        else
            ViewTypeChanged(ViewGroup);

        Start(UpdateTimes());
    }

    /// <summary>Shows the numbers of the channels, and the price of a message to the whole world.</summary>
    private void ShowLabelsOfButtons()
    {
        ResetChannelChatBtnLabel();
        ResetLocalChatBtnLabel();
        m_iServerMessageCost = KQ_FormulaData.GetServerMessageCost();
        ResetFormatKEY(m_vServerMessageCostLabel, "text_key_ui_format_magnification_val", m_iServerMessageCost);
    }

    protected override void OnDestroyed()
    {
        KeepUnsentText();
        CloseRoom();
        base.OnDestroyed();
    }

    /// <summary>
    /// Enables the groups that the player can use now. If the shown group is not available any more, all messages are
    /// shown. The group to which the player writes stays. Otherwise, a message to a guild that they have just left
    /// would reach everybody.
    /// </summary>
    private void ResetGroups()
    {
        if (!CanWriteTo(ViewGroup))
            Manager.a_eCurrentChatViewType = KQ_ChatInfo.World;

        for (var i = 0; i < m_vFilterButton.Length; i++)
        {
            var bUsable = CanWriteTo((GROUP_TYPE)i);
            m_vFilterButton[i].Usable = bUsable;
            m_vSelectBigButton[i].Usable = bUsable;
        }
    }

    /// <summary>
    /// Returns whether the player can write to a group: the area only if other players are there, and the guild only as
    /// a member.
    /// </summary>
    private static bool CanWriteTo(GROUP_TYPE eGroup) =>
        eGroup switch
        {
            GAME_ROOM => KQ_UIBase.a_bCanUseNET,
            CHAT_GUILD => Account.a_vGuild != null,
            _ => true,
        };

    /// <summary>Returns the number of the area that players see. The numbers of channels stay as they are.</summary>
    private static int ShownNumberOf(int iGroupID) => iGroupID % AreaNumbers;

    /// <summary>Returns the text key for a channel. Its number is 0 until the session has logged in.</summary>
    private static string ChannelKeyOf(int iChannel) =>
        iChannel > 0 ? "text_key_chat_channel_format" : "text_key_chat_channel";

    /// <summary>Returns whether the selected tab shows a line. Lines for the whole world are on all tabs.</summary>
    private static bool IsOnSelectedTab(KQ_ChatInfo vLine) =>
        ViewGroup == KQ_ChatInfo.World || vLine.a_eType == KQ_ChatInfo.World || vLine.a_eType == ViewGroup;

    /// <summary>
    /// Returns the session of a group. Messages to the whole world and whispers have no session of their own.
    /// </summary>
    private static KQ_Session? HostOf(GROUP_TYPE eGroup) =>
        eGroup < KQ_ChatInfo.World ? KQ_ResMGR.a_inst.a_vNetworkCtrl.GetHost(eGroup) : null;

    /// <summary>
    /// Returns whether a new line belongs into the open private conversation. Besides whispers, these are notices that
    /// the service has not passed on a whisper.
    /// </summary>
    private bool BelongsToOpenRoom(KQ_ChatInfo vLine)
    {
        if (a_vSelcetWhisperRoom is not { } vRoom)
            return false;

        return vLine.a_lPartnerNo == vRoom.a_lTargetNo || vLine.a_eShowType == SHOW_TYPE.ChatBan;
    }

    /// <summary>Adds a row for a line at the end of the list.</summary>
    private void AddLine(KQ_ChatInfo vInfo, bool bOwn)
    {
        var vItem = CurrentScreen?.AddItem<KQ_ChatItemCtrl>(KQ_Constant.m_strChatItem, m_vTable.Owner);
        if (!vItem.Exists())
            return;

        vItem.Show(vInfo, bOwn);
        m_lChatItem.Add(vItem);
        m_vEmpty.SetActive(false);
    }

    private void ScrollTo(float fOffset)
    {
        m_vTable.RepositionNow();
        m_vScroll.ScrollTo(fOffset);
    }

    /// <summary>Updates how long ago each message was written.</summary>
    private IEnumerator UpdateTimes()
    {
        while (true)
        {
            yield return Wait.UnscaledSeconds(SecondsBetweenUpdates);
            foreach (var vItem in m_lChatItem)
                vItem.SetTimeLabel();
        }
    }
}
