namespace Orvane.Game;

// Invitations of other players to a field or raid. The player is asked about one after the other. When the room server
// has agreed to the move, the client loads the place.
public partial class KQ_SquareUI
{
    // Time in which a mercenary can refuse to follow an invitation.
    private const int MercenarySeconds = 5;

    private readonly List<SceneObject> m_vInviteMessage = [];

    /// <summary>
    /// Open questions about invitations. Only the oldest one is visible. After the player has accepted it, the others
    /// stay hidden until the room server has answered.
    /// </summary>
    public List<SceneObject> a_vInviteMessage => m_vInviteMessage;

    /// <summary>Asks the player about an invitation, unless the hero cannot enter that place yet.</summary>
    public void OnInvited(CS_FRIENDINVITE_ACK vMSG, KQ_CharacterDB vHero)
    {
        var bIsRaidRoom = vMSG.nMapID is > 0 and < KQ_NetworkCtrl.FirstStageMap;
        if (bIsRaidRoom)
        {
            if (vHero.a_iLevel >= KQ_FormulaData.GetRealTimeRaidUseLimitLevel())
                AskToJoinRaid(vMSG);

            return;
        }

        var vStage = vHero.GetStageDB(vMSG.nMapID)?.a_vStageData;
        if (vStage != null && DungeonMenu.IsUnlocked(vStage))
            StageMode.Get(vStage).OnInvited(this, vMSG, vStage);
    }

    private void AskToJoinRaid(CS_FRIENDINVITE_ACK vMSG)
    {
        var strQuestion = Localization.Format("text_key_ui_rtraid_invite_ask", ColourTags.Escape(vMSG.strName));
        AskOrLeadMercenary(strQuestion, strAccept: nameof(OnRealTimeInviteAgree), vMSG);
    }

    /// <summary>Asks the player whether to follow another player to a field.</summary>
    /// <param name="strPlaceKEY">Text key for the name of the field.</param>
    /// <param name="bTakesMercenaries">
    /// True if players can also be hired for the field. If this player is such a mercenary, they go without a question.
    /// </param>
    public void AskToFollow(CS_FRIENDINVITE_ACK vMSG, string? strPlaceKEY, bool bTakesMercenaries)
    {
        var strQuestion = Localization.Format(
            "text_key_ask_battlefield_invite_message_01",
            ColourTags.Escape(vMSG.strName),
            Localization.Get(strPlaceKEY)
        );
        if (bTakesMercenaries)
            AskOrLeadMercenary(strQuestion, nameof(AcceptInvite), vMSG);
        else
            Ask(strQuestion, nameof(AcceptInvite), vMSG);
    }

    /// <summary>Removes closed questions from the list, and shows the oldest of the others.</summary>
    public void ShowNextInviteMessage()
    {
        m_vInviteMessage.RemoveAll(vBox => !vBox.Exists() || vBox.IsPendingDestroy);
        m_vInviteMessage.FirstOrDefault().OrNull()?.SetActive(true);
    }

    public void ClearInviteMessages()
    {
        m_vInviteMessage.ForEach(DestroyUI);
        m_vInviteMessage.Clear();
    }

    /// <summary>
    /// Asks the room server to move this player to a field, where another player is. If the field has closed meanwhile,
    /// a message says when it opens again.
    /// </summary>
    public void AcceptInvite(int nGroupID, int nMapID, long lTargetID)
    {
        var vStage = KQ_GlobalChartMGR.a_inst.GetData<KQ_StageData>(KQ_ChartType.Stage, nMapID);
        if (vStage == null)
        {
            ShowNextInviteMessage();
            return;
        }

        // In the phase "normal", there is no battle.
        const KQ_BattleStatusType eClosed = KQ_BattleStatusType.normal;
        var vMode = StageMode.Get(vStage);
        if (vMode is { ScheduleType: { } eSchedule, Phase: eClosed })
        {
            ShowOpeningTime(vStage, eSchedule);
            return;
        }

        if (CheckSession(GROUP_TYPE.GAME_ROOM) is not { } vSession)
        {
            ShowNextInviteMessage();
            return;
        }

        (vMode as TrialMode)?.LoadOwnersOfMaps();
        vSession.SendCS_CHANGEGROUP_REQ(nGroupID, nMapID, lTargetID);
    }

    /// <summary>Says when a closed field opens, and drops the other invitations.</summary>
    private void ShowOpeningTime(KQ_StageData vStage, KQ_BattleScheduleType eSchedule)
    {
        ClearInviteMessages();
        GetBattleSchedule(eSchedule, out var dtStart, out _);
        var strPlace = Localization.Get(vStage.a_strNameKey);
        var strTime = TextFormatter.TimeOfDay(dtStart);
        ShowMessage(Localization.Format("text_key_contents_start_time", strPlace, strTime));
    }

    /// <summary>Follows another player to their raid room.</summary>
    public override void OnRealTimeInviteAgree(int iGroupID, int iMapID, long lTargetID)
    {
        if (CheckSession(GROUP_TYPE.GAME_ROOM) != null)
            base.OnRealTimeInviteAgree(iGroupID, iMapID, lTargetID);
        else
            ShowNextInviteMessage();
    }

    /// <summary>
    /// Starts the stage to which another player has invited this one. If that fails, the player stays in the town.
    /// </summary>
    public virtual void StartInvitedScene(int iMapID)
    {
        ClearInviteMessages();
        StartWithInputLocked(StartStage());

        IEnumerator StartStage()
        {
            yield return Start(
                Account.DoAPI_STAGE_START(iMapID, onFinish: CreateEventDelegate(this, nameof(OnCompleteScene), iMapID))
            );
            var bHasStarted = KQ_ResMGR.a_inst.a_bIsSwitching;
            if (!bHasStarted)
                StayInChannel();
        }
    }

    /// <summary>Loads the place to which the room server has moved the player.</summary>
    /// <param name="iID">
    /// 0 for another channel of the town, 1 or 2 for a raid room, otherwise a stage. Negative numbers are ignored.
    /// </param>
    public virtual void OnCompleteScene(int iID)
    {
        // In the layout of the town, this object has the loaders for all places.
        var vLoaders = GetSquareUIObject(KQ_SquareUIGroupType.battlefield_accept_invite).OrNull();
        if (iID < 0 || vLoaders == null)
            return;

        ClearInviteMessages();
        var bIsStage = iID >= KQ_NetworkCtrl.FirstStageMap;
        if (bIsStage)
            vLoaders.Get<KQ_StageCtrl>().OrNull()?.LoadStage(iID);
        else if (vLoaders.Get<KQ_SceneLoader>().OrNull() is { } vLoader)
            LoadTownOrRaid(vLoader, iID);
    }

    /// <summary>Loads a raid room or, for id 0, the town. If that fails, the player stays where they are.</summary>
    private void LoadTownOrRaid(KQ_SceneLoader vLoader, int iID)
    {
        var bIsRaidRoom = iID > 0;
        if (bIsRaidRoom)
            KQ_ResMGR.a_inst.a_iCurrentStageID = iID;

        vLoader.a_strTargetScene = bIsRaidRoom ? "ui_scene_raid" : KQ_Constant.m_strSceneTown;
        vLoader.LoadScene();

        var bIsLoading = KQ_ResMGR.a_inst.a_bIsSwitching;
        if (!bIsLoading)
            StayInChannel();
    }

    /// <summary>Creates the callback that accepts an invitation.</summary>
    /// <param name="strOperation">Method of this screen that gets the room, the place and the host.</param>
    private Callback? AcceptCallback(string strOperation, CS_FRIENDINVITE_ACK vMSG) =>
        CreateEventDelegate(this, strOperation, vMSG.nGroupID, vMSG.nMapID, vMSG.lFriendID);

    /// <summary>
    /// Asks the player whether to accept an invitation. A player who works as a mercenary goes there after a few
    /// seconds, unless they refuse.
    /// </summary>
    /// <param name="strAccept">Method of this screen that accepts the invitation.</param>
    private void AskOrLeadMercenary(string strQuestion, string strAccept, CS_FRIENDINVITE_ACK vMSG)
    {
        var bIsMercenary = KQ_ResMGR.a_inst.a_eMercenaryType != KQ_MercenaryType.None;
        if (!bIsMercenary)
        {
            Ask(strQuestion, strAccept, vMSG);
            return;
        }

        if (m_vChannelWaitingCTRL.Exists())
            return;

        CreateWaitingPopup()
            .OrNull()
            ?.ResetData(
                "text_key_ui_format_channel_waitting",
                [AcceptCallback(strAccept, vMSG)],
                KQ_ChannelWaitingCtrl.KQ_Button.Cancel,
                MercenarySeconds
            );
    }

    /// <summary>
    /// Asks the player whether to accept an invitation. The question stays hidden while an older one is open.
    /// </summary>
    private void Ask(string strQuestion, string strAccept, CS_FRIENDINVITE_ACK vMSG)
    {
        var onClosed = CreateEventDelegate(this, nameof(ShowNextInviteMessage));
        var vBox = AskToConfirm(strQuestion, AcceptCallback(strAccept, vMSG), onNo: onClosed);
        if (!vBox.Exists())
            return;

        var bIsOldest = m_vInviteMessage.Count == 0;
        vBox.SetActive(bIsOldest);
        m_vInviteMessage.Add(vBox);
    }
}

public partial class KQ_NetworkCtrl
{
    /// <summary>Handles an invitation by another player.</summary>
    public virtual void OnCS_INVITE_FRIEND_ACK(KQ_Session? vHOST, CS_FRIENDINVITE_ACK vMSG)
    {
        var vHero = Account.GetCharacterDB();
        if (vHOST == null || vHero == null)
            return;

        // Only players in the town get invitations, and none while they wait for an opponent in the arena.
        if (CurrentScreen is not KQ_SquareUI vTown || vTown.CheckArenaMatching())
            return;

        // A question would cover a running training, so that stops first.
        DoMinigameStop();
        vTown.OnInvited(vMSG, vHero);
    }

    public void DoMinigameStop() => CurrentScreen?.a_vMiniGameCtrl.OrNull()?.DoStop(bClear: false);
}
