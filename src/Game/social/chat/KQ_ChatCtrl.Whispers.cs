namespace Orvane.Game;

// The tab for whispers. It shows the list of private conversations, the search for a new partner, or one conversation.
public partial class KQ_ChatCtrl
{
    // Visible height of an older page after it has been loaded above the lines that the player was reading.
    private const float VisibleOlderPage = 120;

    // A player who has not typed for this long is not writing any more.
    private const float SecondsUntilIdle = 5;

    private float m_fLastTypedAt = float.MinValue;

    [Needed]
    public SceneObject m_vSendWhisperButton = null!;

    [Needed]
    public SceneObject m_vPopupWhisperRoom = null!;

    [Needed]
    public ListView m_vWhisperRoomGrid = null!;

    [Needed]
    public SceneObject m_vPopupWhisperInvite = null!;

    [Needed]
    public ListView m_vWhisperInviteGrid = null!;

    [Needed]
    public TextField m_vWhisperInviteTargetInput = null!;

    /// <summary>
    /// Bar above an open conversation, with the partner's name and a button that leads back to the list.
    /// </summary>
    [Needed]
    public SceneObject m_vWhisperTargetSet = null!;

    [Needed]
    public Label m_vWhisperTargetLabel = null!;

    [Needed]
    public SceneObject m_vWhisperPrevList = null!;

    /// <summary>Mark for unread whispers.</summary>
    [Needed]
    public SceneObject m_vWhisperEffect = null!;

    /// <summary>Messages and input field. Hidden while the list of conversations or the search is shown.</summary>
    [Needed]
    public SceneObject m_vConversation = null!;

    /// <summary>The open private conversation, or null.</summary>
    public KQ_WhisperRoom? a_vSelcetWhisperRoom { get; private set; }

    /// <summary>True if the tab for whispers is selected.</summary>
    public bool a_bWhisperMode { get; private set; }

    /// <summary>
    /// True if the player is writing or about to write. A whisper that arrives then must not replace the input field.
    /// </summary>
    public bool IsWriting
    {
        get
        {
            if (!m_vConversation.Active)
                return false;

            var bHasText = m_vChatInput.Text != "";
            var bHasTypedJustNow = Time.CappedNow - m_fLastTypedAt < SecondsUntilIdle;
            if (bHasText || bHasTypedJustNow)
                return true;

            // Beside a menu, the field has the focus only if the player has clicked it. Without it, the next letters
            // would be shortcuts of that menu.
            var bWasClicked = !m_vChatInput.AutoFocus && m_vChatInput.HasFocus;
            var bChoosesReaders = m_vChannelInputPopupScreen.Active || m_vInputTabButton.Active;
            return bWasClicked || bChoosesReaders;
        }
    }

    public void NoteTyping() => m_fLastTypedAt = Time.CappedNow;

    /// <summary>Shows the list of whispers, as soon as the player is not writing.</summary>
    public void ShowWhispersSoon()
    {
        ResetWhisperEffect();
        if (IsWriting)
            Start(ShowWhispersWhenIdle());
        else
            OnWhisperMode();
    }

    /// <summary>Selects the tab for whispers and shows the list of conversations.</summary>
    public void OnWhisperMode()
    {
        CloseRoom();
        a_bWhisperMode = true;
        Manager.a_eCurrentChatViewType = KQ_ChatInfo.Whisper;
        BigButtonSetting();
        DeleteChatItem();

        // This also runs when a whisper arrives. An open search stays, because the player may be using it.
        ShowPage(m_vPopupWhisperInvite.Active ? m_vPopupWhisperInvite : m_vPopupWhisperRoom);
        ShowRooms();
    }

    /// <summary>Leaves the tab for whispers.</summary>
    public void DisableWhisperMode()
    {
        CloseRoom();
        a_bWhisperMode = false;
        ShowPage(m_vConversation);
    }

    /// <summary>Shows or hides the mark for unread whispers.</summary>
    public void ResetWhisperEffect() => m_vWhisperEffect.SetActive(Manager.GetWhisperNewCheck());

    /// <summary>Opens a private conversation and loads its newest whispers.</summary>
    public void OnWhisperRoomEnter(KQ_WhisperRoom? vRoom)
    {
        if (vRoom == null || vRoom == a_vSelcetWhisperRoom)
            return;

        a_vSelcetWhisperRoom = vRoom;
        SendWhisperView(vRoom.a_lTargetNo);
        var strPartner = ColourTags.Escape(vRoom.a_strFinalNickName);
        ResetFormatKEY(m_vWhisperTargetLabel, "text_key_ui_whisper_target", strPartner);
        ShowPage(m_vConversation);
        LoadPage(vRoom, KQ_WhisperRoom.NewestPage);
    }

    /// <summary>
    /// Opens the conversation with the partner of a whisper, so that nobody else reads the answer. Does nothing if
    /// there is none.
    /// </summary>
    public void OpenConversationWith(long lPartnerNo)
    {
        var vRoom = Manager.a_dicWHISPERROOMs.GetValueOrDefault(lPartnerNo);
        if (vRoom == null || vRoom == a_vSelcetWhisperRoom)
            return;

        OnWhisperMode();
        OnWhisperRoomEnter(vRoom);
    }

    /// <summary>Loads older whispers of the open conversation, if there may be any.</summary>
    public void OnResetWhisperRoomList()
    {
        var lOldest = a_vSelcetWhisperRoom?.GetNextUniqueID() ?? 0;
        if (lOldest > 0)
            LoadPage(a_vSelcetWhisperRoom!, lOldest);
    }

    /// <summary>
    /// Shows the open conversation after a page of it has been loaded, and updates the mark for unread whispers.
    /// </summary>
    /// <param name="lBelow">
    /// Serial number of the whisper below the loaded page, or <see cref="KQ_WhisperRoom.NewestPage"/>.
    /// </param>
    public void ResetWhisperList(KQ_WhisperRoom vRoom, long lBelow)
    {
        if (vRoom != a_vSelcetWhisperRoom)
            return;

        vRoom.a_btNew = 0;
        ResetWhisperEffect();
        ListWhispers(vRoom);

        if (lBelow == KQ_WhisperRoom.NewestPage)
            ShowNewestPage(vRoom);
        else
            ShowOlderPage(vRoom, lBelow);
    }

    private void ShowNewestPage(KQ_WhisperRoom vRoom)
    {
        var bMayHaveOlderPage = vRoom.GetNextUniqueID() > 0;
        m_vWhisperPrevList.SetActive(bMayHaveOlderPage);
        ScrollTo(End);
    }

    private void ShowOlderPage(KQ_WhisperRoom vRoom, long lBelow)
    {
        // The loaded page begins the list, so the index of the whisper below it is the number of loaded whispers.
        var iLoaded = vRoom.a_vWHISPERs.FindIndex(vWhisper => vWhisper.a_lUniqueID == lBelow);

        // A page that is not full is the oldest one. The button for older whispers then disappears.
        var isPageFull = iLoaded == KQ_WhisperRoom.m_iPAGE_COUNT;
        m_vWhisperPrevList.SetActive(isPageFull && vRoom.GetNextUniqueID() > 0);
        ScrollToEndOfPage(iLoaded);
    }

    private void ListWhispers(KQ_WhisperRoom vRoom)
    {
        DeleteChatItem();
        foreach (var vWhisper in vRoom.a_vWHISPERs)
            AddWhisper(vRoom, vWhisper);

        m_vEmpty.SetActive(m_lChatItem.Count == 0);
    }

    /// <summary>Scrolls to where the player was reading before an older page was added above.</summary>
    /// <param name="iLoaded">Number of whispers on the older page. Its last ones are visible.</param>
    private void ScrollToEndOfPage(int iLoaded)
    {
        var fLoadedHeight = m_lChatItem.Take(iLoaded).Sum(vItem => vItem.CalcHeight() + m_vTable.Gap.Y);
        ScrollTo(fLoadedHeight - VisibleOlderPage);
    }

    /// <summary>Sends the written text to the partner of the open conversation.</summary>
    public void OnSendWhisper()
    {
        if (a_vSelcetWhisperRoom is not { } vRoom)
            return;

        var strText = KQ_ChatInfo.Clean(m_vChatInput.Text);
        if (strText != "")
            SendWhisper(vRoom, strText);
    }

    /// <summary>Closes the conversation and shows the list.</summary>
    public void OnLeaveRoom() => OnWhisperMode();

    /// <summary>Asks whether to delete a conversation.</summary>
    public void OnDeleteRoom(KQ_WhisperRoom? vRoom)
    {
        if (vRoom == null)
            return;

        var strPartner = ColourTags.Escape(vRoom.a_strFinalNickName);
        var strQuestion = Localization.Format("text_key_ui_whisper_delete_check", strPartner);
        var vBox = CurrentScreen?.AskToConfirm(strQuestion, CreateEventDelegate(this, nameof(DeleteRoom), vRoom));
        KQ_MessageBoxCtrl.MarkFirstButtonAsDangerous(vBox);
    }

    /// <summary>Deletes a conversation and shows the list of the others.</summary>
    public void DeleteRoom(KQ_WhisperRoom vRoom)
    {
        if (CheckSession(GROUP_TYPE.CHAT_CHANNEL) is not { } vSession)
        {
            ShowNotice("text_key_chat_offline");
            return;
        }

        vSession.SendCS_WHISPERDEL_REQ(vRoom.a_lTargetNo);
        Manager.a_dicWHISPERROOMs.Remove(vRoom.a_lTargetNo);

        // The preview and the tab for all groups also show whispers.
        Manager.a_vChatLog.RemoveAll(vLine => vLine.a_lPartnerNo == vRoom.a_lTargetNo);
        CurrentScreen?.FindChatPreView().OrNull()?.Redraw();
        OnWhisperMode();
    }

    /// <summary>Opens the search for a new partner, which first lists the player's friends.</summary>
    public void OpenWhisperInvite()
    {
        ShowPage(m_vPopupWhisperInvite);

        // Empty the list first. If the player has no friends, no reply would do that.
        OnFindFriendResult([]);
        OnFindFriend();
    }

    public void CloseWhisperInvite() => ShowPage(m_vPopupWhisperRoom);

    /// <summary>Searches for the player whose name is in the text field.</summary>
    public void OnFindTarget() => Account.StartPlayerSearch(m_vWhisperInviteTargetInput.Text);

    /// <summary>Lists the player whom the search has found, and clears the text field.</summary>
    public void OnFindTargetResult(long lAccountNo, long lExp, KQ_ClassType eClass, int iLoginDate)
    {
        m_vWhisperInviteTargetInput.Text = "";
        OnFindFriendResult([
            new()
            {
                a_lUserID = lAccountNo,
                a_strUserName = KQ_GameMGR.a_strFindTargetName,
                a_lExp = lExp,
                a_eClassType = eClass,
                a_iLoginDate = iLoginDate,
            },
        ]);
    }

    /// <summary>Loads the player's friends.</summary>
    public void OnFindFriend() =>
        Account.Start(Account.DoAPI_LOAD_SENDGOLD_TARGETS(CreateEventDelegate(this, nameof(OnFindFriendResult))));

    /// <summary>Lists players with whom the player can begin a conversation.</summary>
    public void OnFindFriendResult(KQ_FriendRequestResponse[] vPlayers)
    {
        m_vWhisperInviteGrid.Show(vPlayers, (KQ_FriendItemCtrl vRow, KQ_FriendRequestResponse vPlayer) =>
        {
            vRow.ButtonSetting(KQ_FriendMenuType.MENU_WHISPER);
            vRow.UpdateInfo(vPlayer, CreateEventDelegate(this, nameof(OnWhisperStartResponse), vPlayer));
        });
        m_vWhisperInviteGrid.Scroll.ResetToStart();
    }

    /// <summary>
    /// Opens the conversation with a player. A new conversation is added to the list only with its first whisper.
    /// </summary>
    public void OnWhisperStartResponse(KQ_FriendRequestResponse vPlayer)
    {
        var vRoom = Manager.a_dicWHISPERROOMs.GetValueOrDefault(vPlayer.a_lUserID);
        vRoom ??= new KQ_WhisperRoom { a_lTargetNo = vPlayer.a_lUserID, a_strFinalNickName = vPlayer.a_strUserName };
        OnWhisperRoomEnter(vRoom);
    }

    /// <summary>
    /// Tells the service which conversation is open, so that it does not count new whispers there as unread.
    /// </summary>
    public void SendWhisperView(long lTargetID)
    {
        if (CheckSession(GROUP_TYPE.CHAT_CHANNEL) is { } vSession)
            new CS_WHISPERVIEW_REQ { lTargetID = lTargetID }.Send(vSession);
    }

    /// <summary>Tells the service again which conversation is open, after the chat has reconnected.</summary>
    public void ResendWhisperView()
    {
        if (a_vSelcetWhisperRoom is { } vRoom)
            SendWhisperView(vRoom.a_lTargetNo);
    }

    /// <summary>Sends a whisper. It appears in the conversation when the service sends it back.</summary>
    public void SendWhisper(KQ_WhisperRoom vRoom, string strText)
    {
        var vSession = CheckSession(GROUP_TYPE.CHAT_CHANNEL);
        if (vSession == null)
        {
            ShowNotice("text_key_chat_offline");
            return;
        }

        // The service sends the whisper back without the name of its receiver.
        Manager.RememberSentWhisper(vRoom, strText);
        vSession.SendCS_WHISPER_REQ(vRoom.a_lTargetNo, strText);
        OnTextSent(strText);
    }

    /// <summary>
    /// Shows the list of whispers when the player has stopped writing, unless they have opened it themselves.
    /// </summary>
    private IEnumerator ShowWhispersWhenIdle()
    {
        while (IsWriting)
            yield return null;

        if (!a_bWhisperMode)
            OnWhisperMode();
    }

    /// <summary>
    /// Adds what the list of conversations shows. This includes the identity of each conversation, because loading the
    /// account replaces them with new objects.
    /// </summary>
    private void AddRooms(ref StateHash vHash)
    {
        if (m_vPopupWhisperRoom.OrNull() is not { Active: true })
            return;

        foreach (var (_, vRoom) in Manager.a_dicWHISPERROOMs)
        {
            vHash.AddIdentity(vRoom);
            vHash.Add((long)KQ_ChatInfo.AgeOf(vRoom.a_dtFinalWriteTime).TotalMinutes);
        }
    }

    /// <summary>Lists the private conversations.</summary>
    private void ShowRooms()
    {
        m_vWhisperRoomGrid.Show(Manager.a_dicWHISPERROOMs.Values, (KQ_WhisperRoomCtrl vRow, KQ_WhisperRoom vRoom) =>
            vRow.ResetINFO(vRoom)
        );
        ResetWhisperEffect();
    }

    /// <summary>Loads the whispers before a serial number.</summary>
    private void LoadPage(KQ_WhisperRoom vRoom, long lBelow)
    {
        var onLoaded = CreateEventDelegate(this, nameof(ResetWhisperList), vRoom, lBelow);
        Account.Start(Account.DoAPI_LOAD_CHAT_MESSAGE(vRoom.a_lTargetNo, lBelow, onLoaded));
    }

    /// <summary>Adds a row for a whisper, with the name of its writer.</summary>
    private void AddWhisper(KQ_WhisperRoom vRoom, KQ_Whisper vWhisper)
    {
        var bOwn = Manager.IsMyWhisper(vRoom.a_lTargetNo, vWhisper.a_btSender);
        var vLine = new KQ_ChatInfo
        {
            a_eType = KQ_ChatInfo.Whisper,
            a_strMSG = ColourTags.Escape(vWhisper.a_strMSG),
            a_strWritter = bOwn ? Account.a_strNickName : vWhisper.a_strNickName,
            a_vWriteTime = vWhisper.a_vWriteTime,
        };
        AddLine(vLine, bOwn);
    }

    /// <summary>Closes the open conversation, if any.</summary>
    private void CloseRoom()
    {
        const long lNobody = 0;

        if (a_vSelcetWhisperRoom == null)
            return;

        SendWhisperView(lNobody);
        a_vSelcetWhisperRoom.ClearWhisperList();
        a_vSelcetWhisperRoom = null;
    }

    /// <summary>Shows the messages, the list of conversations, or the search for a new partner.</summary>
    private void ShowPage(SceneObject vPage)
    {
        // Show or hide the bar with the partner's name first. The messages below it only make room for it if they are
        // visible at that moment.
        m_vWhisperTargetSet.SetActive(a_vSelcetWhisperRoom != null);
        m_vConversation.SetActive(vPage == m_vConversation);
        m_vPopupWhisperRoom.SetActive(vPage == m_vPopupWhisperRoom);
        m_vPopupWhisperInvite.SetActive(vPage == m_vPopupWhisperInvite);

        // The button for older whispers appears when the newest ones have been loaded.
        m_vWhisperPrevList.SetActive(false);
        ShowUnsentText();
        SendButtonSetting();

        // Beside a menu, the input field does not get the focus by itself. But a player who opens the messages there
        // wants to write.
        if (vPage == m_vConversation && !m_vChatInput.AutoFocus)
            m_vChatInput.Focus();
    }
}
