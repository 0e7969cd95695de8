namespace Orvane.Game;

// Invitations to a field or a raid room: asked one at a time, and followed when the move is granted.
public partial class KQ_SquareUI
{
    private const int MercenarySeconds = 5;

    private readonly List<SceneObject> m_vInviteMessage = [];
    private readonly Dictionary<(long Host, int Map), SceneObject> m_dicAsked = [];

    /// <summary>
    /// Only the oldest question is shown. Once accepted, it holds the others back until the move is answered.
    /// </summary>
    public List<SceneObject> a_vInviteMessage => m_vInviteMessage;

    /// <summary>What the character could not follow is dropped without a word.</summary>
    public void OnInvited(CS_FRIENDINVITE_ACK vMSG, KQ_CharacterDB vHero)
    {
        if (
            vMSG.nMapID is > 0 and < KQ_NetworkCtrl.FirstStageMap
            && vHero.a_iLevel >= KQ_FormulaData.GetRealTimeRaidUseLimitLevel()
        )
        {
            var strName = ColourTags.Escape(vMSG.strName);
            AskUnlessMercenary(
                strName,
                "text_key_ui_realtimeraid",
                Localization.Format("text_key_ui_rtraid_invite_ask", strName),
                nameof(OnRealTimeInviteAgree),
                vMSG
            );
        }

        if (vHero.GetStageDB(vMSG.nMapID)?.a_vStageData is { } vStage && DungeonMenu.IsUnlocked(vStage))
            StageMode.Get(vStage).OnInvited(this, vMSG, vStage);
    }

    /// <param name="bHires">A mercenary is not asked whether he goes there.</param>
    public void AskToFollow(CS_FRIENDINVITE_ACK vMSG, string? strPlaceKEY, bool bHires)
    {
        var strName = ColourTags.Escape(vMSG.strName);
        var strQuestion = Localization.Format(
            "text_key_ask_battlefield_invite_message_01",
            strName,
            Localization.Get(strPlaceKEY)
        );
        if (bHires)
            AskUnlessMercenary(strName, strPlaceKEY, strQuestion, nameof(AcceptInvite), vMSG);
        else
            Ask(strQuestion, nameof(AcceptInvite), vMSG);
    }

    /// <summary>Takes the questions that are done with off the queue, and shows the oldest of the rest.</summary>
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

    public void AcceptInvite(int nGroupID, int nMapID, long lTargetID)
    {
        if (KQ_GlobalChartMGR.a_inst.GetData<KQ_StageData>(KQ_ChartType.Stage, nMapID) is not { } vStage)
        {
            ShowNextInviteMessage();
            return;
        }

        var vMode = StageMode.Get(vStage);
        if (vMode is { ScheduleType: { } eTimetable, Phase: KQ_BattleStatusType.normal })
        {
            ClearInviteMessages();
            GetBattleSchedule(eTimetable, out var dtStart, out _);
            var strText = Localization.Format(
                "text_key_contents_start_time",
                Localization.Get(vStage.a_strNameKey),
                TextFormatter.TimeOfDay(dtStart)
            );
            ShowMessage(strText);
        }
        else if (CheckSession(GROUP_TYPE.GAME_ROOM) is { } vRoom)
        {
            (vMode as TrialMode)?.OnInvitationAccepted();
            vRoom.SendCS_CHANGEGROUP_REQ(nGroupID, nMapID, lTargetID);
        }
        else
        {
            ShowNextInviteMessage();
        }
    }

    public override void OnRealTimeInviteAgree(int iGroupID, int iMapID, long lTargetID)
    {
        if (CheckSession(GROUP_TYPE.GAME_ROOM) != null)
            base.OnRealTimeInviteAgree(iGroupID, iMapID, lTargetID);
        else
            ShowNextInviteMessage();
    }

    /// <summary>Starts the stage that another player has invited to.</summary>
    public virtual void StartInvitedScene(int iMapID)
    {
        ClearInviteMessages();
        StartWithInputLocked(PayAndGo());

        IEnumerator PayAndGo()
        {
            var onStarted = CreateEventDelegate(this, nameof(OnCompleteScene), iMapID);
            yield return Start(Account.DoAPI_STAGE_START(iMapID, false, false, false, 0, 0, 0, 0, false, onStarted));
            if (!KQ_ResMGR.a_inst.a_bIsSwitching)
                StayInChannel();
        }
    }

    /// <summary>Goes to the town's other channel (0), to a raid room (1, 2) or into that stage.</summary>
    public virtual void OnCompleteScene(int iID)
    {
        if (iID < 0 || GetSquareUIObject(KQ_SquareUIGroupType.battlefield_accept_invite).OrNull() is not { } vGate)
            return;

        ClearInviteMessages();
        if (iID >= KQ_NetworkCtrl.FirstStageMap)
        {
            vGate.Get<KQ_StageCtrl>().OrNull()?.LoadStage(iID);
        }
        else if (vGate.Get<KQ_SceneLoader>().OrNull() is { } vLoader)
        {
            if (iID > 0)
                KQ_ResMGR.a_inst.a_iCurrentStageID = iID;

            vLoader.a_strTargetScene = iID > 0 ? "ui_scene_raid" : KQ_Constant.m_strSceneTown;
            vLoader.LoadScene();
            if (!KQ_ResMGR.a_inst.a_bIsSwitching)
                StayInChannel();
        }
    }

    private Callback? FollowBy(string strOperation, CS_FRIENDINVITE_ACK vMSG) =>
        CreateEventDelegate(this, strOperation, vMSG.nGroupID, vMSG.nMapID, vMSG.lFriendID);

    private void AskUnlessMercenary(
        string strHost,
        string? strPlaceKEY,
        string strQuestion,
        string strAccept,
        CS_FRIENDINVITE_ACK vMSG
    )
    {
        if (KQ_ResMGR.a_inst.a_eMercenaryType == KQ_MercenaryType.None)
        {
            Ask(strQuestion, strAccept, vMSG);
        }
        else if (!m_vChannelWaitingCTRL.Exists() && CreateWaitingPopup().OrNull() is { } vWaiting)
        {
            var onWaited = FollowBy(strAccept, vMSG);
            vWaiting.ResetData(
                "text_key_ui_format_leaving",
                [onWaited],
                KQ_ChannelWaitingCtrl.KQ_Button.Cancel,
                MercenarySeconds
            );
            vWaiting
                .m_vReason.OrNull()
                ?.Text = Localization.Format("text_key_mercenary_called", strHost, Localization.Get(strPlaceKEY));
        }
    }

    /// <summary>
    /// A host who calls again keeps his question open, and one who has come back to town takes it with him.
    /// </summary>
    private void Ask(string strQuestion, string strAccept, CS_FRIENDINVITE_ACK vMSG)
    {
        var (lHost, dUntil) = (vMSG.lFriendID, Account.a_dServerSeconds + KQ_Constant.m_iInvitationSeconds);
        var vBox = m_dicAsked.GetValueOrDefault((lHost, vMSG.nMapID));
        if (!vBox.Exists() || vBox.IsPendingDestroy)
        {
            vBox = AskToAccept(
                strQuestion,
                FollowBy(strAccept, vMSG),
                CreateEventDelegate(this, nameof(ShowNextInviteMessage))
            );
            if (!vBox.Exists())
                return;

            vBox.SetActive(m_vInviteMessage.Count == 0);
            m_vInviteMessage.Add(m_dicAsked[(lHost, vMSG.nMapID)] = vBox);
        }

        StaysOpenWhile.Set(vBox, () => Account.a_dServerSeconds < dUntil && !FindCHAR(lHost).Exists());
    }
}

public partial class KQ_NetworkCtrl
{
    /// <summary>A call that comes back to its sender has come too late.</summary>
    public virtual void OnCS_INVITE_FRIEND_ACK(KQ_Session? vHOST, CS_FRIENDINVITE_ACK vMSG)
    {
        if (vMSG.lFriendID == Account.a_lSerialNO)
        {
            CurrentScreen?.SimpleMessageBox(
                Localization.Format("text_key_mercenary_taken", ColourTags.Escape(vMSG.strName))
            );
        }

        if (
            vHOST == null
            || CurrentScreen is not KQ_SquareUI vTown
            || vTown.CheckArenaMatching()
            || Account.GetCharacterDB() is not { } vHero
        )
        {
            return;
        }

        DoMinigameStop();
        vTown.OnInvited(vMSG, vHero);
    }

    public void DoMinigameStop() => CurrentScreen?.a_vMiniGameCtrl.OrNull()?.DoStop(false);
}
