namespace Orvane.Game;

// Whisper mode shows the list of rooms, the search for a new partner, or one open room.
public partial class KQ_ChatCtrl
{
    // So much of an older page comes into view, to show that it has arrived.
    private const float PeekAtOlderPage = 120;

    // Whoever writes on begins his next line within this time.
    private const float SecondsToRest = 5;

    private float m_fTypedAt = float.MinValue;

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

    /// <summary>The bar over an open room, with its partner's name and the way out.</summary>
    [Needed]
    public SceneObject m_vWhisperTargetSet = null!;

    [Needed]
    public Label m_vWhisperTargetLabel = null!;

    [Needed]
    public SceneObject m_vWhisperPrevList = null!;

    /// <summary>The mark for unread whispers.</summary>
    [Needed]
    public SceneObject m_vWhisperEffect = null!;

    /// <summary>Lines and input, which the lists of rooms and partners replace.</summary>
    [Needed]
    public SceneObject m_vConversation = null!;

    public KQ_WhisperRoom? a_vSelcetWhisperRoom { get; private set; }

    public bool a_bWhisperMode { get; private set; }

    /// <summary>
    /// A begun line stands in its field, and nothing that arrives may take that away. Nor an empty one to which the
    /// player has given the keys himself, as he does beside a menu: there the next letters would be orders. Whoever
    /// chooses for whom to write is about to.
    /// </summary>
    public bool IsWriting =>
        m_vConversation.Active
        && (
            m_vChatInput.Text != ""
            || !m_vChatInput.AutoFocus && m_vChatInput.HasFocus
            || Time.CappedNow - m_fTypedAt < SecondsToRest
            || m_vChannelInputPopupScreen.Active
            || m_vInputTabButton.Active
        );

    public void NoteTyping() => m_fTypedAt = Time.CappedNow;

    /// <summary>The list of whispers comes up by itself once the player does not write.</summary>
    public void ShowWhispersSoon()
    {
        ResetWhisperEffect();
        if (IsWriting)
            Start(ShowWhispersAtRest());
        else
            OnWhisperMode();
    }

    public void OnWhisperMode()
    {
        CloseRoom();
        a_bWhisperMode = true;
        Manager.a_eCurrentChatViewType = KQ_ChatInfo.Whisper;
        BigButtonSetting();
        DeleteChatItem();

        // A whisper that arrives must not take the search away under the player's hands.
        ShowPage(m_vPopupWhisperInvite.Active ? m_vPopupWhisperInvite : m_vPopupWhisperRoom);
        ShowRooms();
    }

    public void DisableWhisperMode()
    {
        CloseRoom();
        a_bWhisperMode = false;
        ShowPage(m_vConversation);
    }

    public void ResetWhisperEffect() => m_vWhisperEffect.SetActive(Manager.GetWhisperNewCheck());

    public void OnWhisperRoomEnter(KQ_WhisperRoom? vRoom)
    {
        if (vRoom == null || vRoom == a_vSelcetWhisperRoom)
            return;

        a_vSelcetWhisperRoom = vRoom;
        SendWhisperView(vRoom.a_lTargetNo);
        ResetFormatKEY(
            m_vWhisperTargetLabel,
            "text_key_ui_whisper_target",
            ColourTags.Escape(vRoom.a_strFinalNickName)
        );
        ShowPage(m_vConversation);
        LoadPage(vRoom, 0);
    }

    public void OnResetWhisperRoomList()
    {
        if (a_vSelcetWhisperRoom is { } vRoom && vRoom.GetNextUniqueID() is > 0 and var lOldest)
            LoadPage(vRoom, lOldest);
    }

    /// <summary>Draws the open room after a page of it has arrived.</summary>
    /// <param name="lBelow">The serial that was its oldest before; 0 for the first page.</param>
    public void ResetWhisperList(KQ_WhisperRoom vRoom, long lBelow)
    {
        if (vRoom != a_vSelcetWhisperRoom)
            return;

        vRoom.a_btNew = 0;
        ResetWhisperEffect();
        DeleteChatItem();
        foreach (var vWhisper in vRoom.a_vWHISPERs)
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

        var iOlder = vRoom.a_vWHISPERs.FindIndex(vWhisper => vWhisper.a_lUniqueID == lBelow);
        m_vWhisperPrevList.SetActive(
            vRoom.GetNextUniqueID() > 0 && (lBelow == 0 || iOlder == KQ_WhisperRoom.m_iPAGE_COUNT)
        );
        m_vEmpty.SetActive(m_lChatItem.Count == 0);
        ScrollTo(
            lBelow == 0
                ? float.MaxValue
                : m_lChatItem.Take(iOlder).Sum(vItem => vItem.CalcHeight() + m_vTable.Gap.Y) - PeekAtOlderPage
        );
    }

    public void OnSendWhisper()
    {
        if (
            a_vSelcetWhisperRoom is { } vRoom
            && KQ_ChatInfo.Clean(m_vChatInput.Text) is { Length: > 0 } strText
            && Manager.MaySpeak()
        )
        {
            SendWhisper(vRoom, strText);
        }
    }

    public void OnLeaveRoom() => OnWhisperMode();

    public void OnDeleteRoom(KQ_WhisperRoom? vRoom)
    {
        if (vRoom == null)
            return;
        var strQuestion = Localization.Format(
            "text_key_ui_whisper_delete_check",
            ColourTags.Escape(vRoom.a_strFinalNickName)
        );
        KQ_MessageBoxCtrl.MarkFirstButtonAsDangerous(
            CurrentScreen?.AskToConfirm(strQuestion, CreateEventDelegate(this, nameof(DeleteRoom), vRoom))
        );
    }

    public void DeleteRoom(KQ_WhisperRoom vRoom)
    {
        if (CheckSession(GROUP_TYPE.CHAT_CHANNEL) is not { } vSession)
        {
            Tell("text_key_chat_offline");
            return;
        }

        vSession.SendCS_WHISPERDEL_REQ(vRoom.a_lTargetNo);
        Manager.a_dicWHISPERROOMs.Remove(vRoom.a_lTargetNo);
        OnWhisperMode();
    }

    public void OpenWhisperInvite()
    {
        ShowPage(m_vPopupWhisperInvite);

        // Without friends no answer follows.
        OnFindFriendResult([]);
        OnFindFriend();
    }

    public void CloseWhisperInvite() => ShowPage(m_vPopupWhisperRoom);

    public void OnFindTarget() => Account.FindPlayer(m_vWhisperInviteTargetInput);

    public void OnFindTargetResult(long lAccountNo, long lExp, KQ_ClassType eClass, int iLoginDate) =>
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

    public void OnFindFriend() =>
        Account.Start(Account.DoAPI_LOAD_SENDGOLD_TARGETS(CreateEventDelegate(this, nameof(OnFindFriendResult))));

    public void OnFindFriendResult(KQ_FriendRequestResponse[] vPlayers)
    {
        m_vWhisperInviteGrid.Show(vPlayers, (KQ_FriendItemCtrl vRow, KQ_FriendRequestResponse vPlayer) =>
        {
            vRow.ButtonSetting(KQ_FriendMenuType.MENU_WHISPER);
            vRow.UpdateInfo(vPlayer, CreateEventDelegate(this, nameof(OnWhisperStartResponse), vPlayer));
        });
        m_vWhisperInviteGrid.Scroll.ResetToStart();
    }

    /// <summary>A new room joins the list only with its first whisper.</summary>
    public void OnWhisperStartResponse(KQ_FriendRequestResponse vPlayer) =>
        OnWhisperRoomEnter(
            Manager.a_dicWHISPERROOMs.GetValueOrDefault(vPlayer.a_lUserID)
                ?? new KQ_WhisperRoom { a_lTargetNo = vPlayer.a_lUserID, a_strFinalNickName = vPlayer.a_strUserName }
        );

    public void SendWhisperView(long lTargetID)
    {
        if (CheckSession(GROUP_TYPE.CHAT_CHANNEL) is { } vSession)
            new CS_WHISPERVIEW_REQ { lTargetID = lTargetID }.Send(vSession);
    }

    /// <summary>A new session of the chat channel does not know which room is open.</summary>
    public void ResendWhisperView()
    {
        if (a_vSelcetWhisperRoom is { } vRoom)
            SendWhisperView(vRoom.a_lTargetNo);
    }

    public void SendWhisper(KQ_WhisperRoom vRoom, string strText)
    {
        if (CheckSession(GROUP_TYPE.CHAT_CHANNEL) is not { } vSession)
        {
            Tell("text_key_chat_offline");
            return;
        }

        Manager.CountSpoken();
        Manager.AwaitEcho(vRoom, strText);
        vSession.SendCS_WHISPER_REQ(vRoom.a_lTargetNo, strText);
        LetGo(strText);
    }

    // Meanwhile he may have turned to them himself.
    private IEnumerator ShowWhispersAtRest()
    {
        while (IsWriting)
            yield return null;
        if (!a_bWhisperMode)
            OnWhisperMode();
    }

    // A load of the account makes the rooms anew.
    private void WatchRooms(ref StateHash vHash)
    {
        if (m_vPopupWhisperRoom.OrNull() is not { Active: true })
            return;

        foreach (var (_, vRoom) in Manager.a_dicWHISPERROOMs)
        {
            vHash.AddIdentity(vRoom);
            vHash.Add((long)KQ_ChatInfo.AgeOf(vRoom.a_dtFinalWriteTime).TotalMinutes);
        }
    }

    private void ShowRooms()
    {
        m_vWhisperRoomGrid.Show(Manager.a_dicWHISPERROOMs.Values, (KQ_WhisperRoomCtrl vRow, KQ_WhisperRoom vRoom) =>
            vRow.ResetINFO(vRoom)
        );
        ResetWhisperEffect();
    }

    private void LoadPage(KQ_WhisperRoom vRoom, long lBelow) =>
        Account.Start(
            Account.DoAPI_LOAD_CHAT_MESSAGE(
                vRoom.a_lTargetNo,
                lBelow,
                CreateEventDelegate(this, nameof(ResetWhisperList), vRoom, lBelow)
            )
        );

    private void CloseRoom()
    {
        if (a_vSelcetWhisperRoom == null)
            return;
        SendWhisperView(0);
        a_vSelcetWhisperRoom.ClearWhisperList();
        a_vSelcetWhisperRoom = null;
    }

    private void ShowPage(SceneObject vPage)
    {
        // First, because the room above the lines goes with the bar only while both are in sight.
        m_vWhisperTargetSet.SetActive(a_vSelcetWhisperRoom != null);
        foreach (var vOne in (ReadOnlySpan<SceneObject>)[m_vConversation, m_vPopupWhisperRoom, m_vPopupWhisperInvite])
            vOne.SetActive(vOne == vPage);
        m_vWhisperPrevList.SetActive(false);
        ResetReaders();
        SendButtonSetting();

        // Beside a menu the line does not ask for the keys, but whoever turns to it means to write.
        if (vPage == m_vConversation && !m_vChatInput.AutoFocus)
            m_vChatInput.Focus();
    }
}
