namespace Orvane.Game;

// Entering the room of a stage, and the other players who come and go there.
public partial class KQ_PlayUI
{
    // Error codes of a login to the room.
    private const int FightIsOver = 2;
    private const int PlayerWasKicked = 3;
    private const int FightHasNotStarted = 4;

    /// <summary>
    /// Called when the client has logged in to the room: when the player enters the stage, and again after each lost
    /// connection. Requests the list of everything that is in the room.
    /// </summary>
    public override bool OnSessionLogin(KQ_Session vSession)
    {
        if (vSession.a_eType != GROUP_TYPE.GAME_ROOM)
            return true;

        if (a_bGameStarted)
            RepeatLostMessages();
        else
            EnterRoom(vSession.a_btTEAM);

        vSession.SendCS_OBJACT_LIST_REQ();
        m_vMainChar.OrNull()?.OnLoginGameSession();
        a_vGamePanel.OrNull()?.a_vPotionCtrl.OrNull()?.OnLoginGameSession();

        // Until the list has arrived, this client doesn't know what has happened in the room.
        a_bOBJReady = false;

        // The actions of each object are numbered. The numbers begin again with each login.
        KQ_NetworkCtrl.ClearNetSEQ();
        return true;
    }

    /// <summary>
    /// Called when the connection to the room is closed. If it was lost during play, tells the player why the fight
    /// stands still, and blocks input until the client is back.
    /// </summary>
    public override void OnSessionClose(KQ_Session vSession, SOCK_ERROR eError)
    {
        var isLost = eError is not (SOCK_ERROR.NONE or SOCK_ERROR.SELF);
        var isFirstAttempt = vSession.a_iDelayConnect == 0;
        if (isLost && isFirstAttempt && a_bUseNET && a_bGameStarted)
        {
            if (InputIsOn && !a_vResultUI.Exists())
                BeginNetworkWaitUI();

            SimpleMessageBox(Localization.Get("text_key_room_reconnecting"));
        }

        base.OnSessionClose(vSession, eError);
    }

    /// <summary>
    /// Called when the room refuses the login. Explains the reason if the player can't know it, and leads them out of
    /// the stage. Returns false if the base class has already handled the error.
    /// </summary>
    public override bool OnSessionLoginError(int iError)
    {
        if (!base.OnSessionLoginError(iError))
            return false;

        if (iError == FightHasNotStarted)
        {
            OpenGuildTerritory(a_eStageType);
        }
        else if (iError == FightIsOver)
        {
            ShowExitResultWindow(bKick: false);
        }
        else if (iError == PlayerWasKicked && KQ_ResMGR.a_inst.a_bKickState)
        {
            // The vote has just ended. The town tells the player about it.
            LeaveAfterVote();
        }
        else if (iError == PlayerWasKicked)
        {
            ShowMessage("text_key_ui_kick_message", new Callback(this, nameof(LeaveAfterVote)), bTimer: false);
        }
        else if (!a_bGameStarted && Mode.JoinsRunningBattle)
        {
            Start(OffBattleFieldStartScreen());
            ShowMessage("text_key_stage_closed", new Callback(this, nameof(GoToTown)), bTimer: false);
        }
        else
        {
            GoToTown();
        }

        return true;
    }

    /// <summary>
    /// Called when the room has sent all of its objects. Introduces the player to the others, and begins or continues
    /// play.
    /// </summary>
    public override void OnCS_OBJACT_LIST_ACK(KQ_Session vSession, CS_OBJACT_LIST_ACK vRecord)
    {
        if (KQ_ResMGR.a_inst.a_vNetworkCtrl.IsReady())
        {
            // This call removes the heroes of the other players, because they introduce themselves again.
            base.OnSessionLogin(vSession);
            CloseNetworkWaitUI();
            (Mode as MeleeMode)?.OnRoomReady();

            // After a lost connection, this is needed again: the other clients have removed the hero. Players who only
            // watch a melee field have no hero there.
            var isSpectator = m_vMainChar.OrNull()?.m_eMeleeBattleType == KQ_MeleeBattleType.Watch;
            if (!isSpectator)
                SendCC_ENTER(EveryoneInRoom);

            var bWasDisconnected = a_bGameStarted;
            StartGame();

            // The bot that this client controls in a free fight enters after its player.
            if (HasFreeFightBot && !GetBotChar(0).Exists())
                BotSendCC_ENTER(EveryoneInRoom);

            // Messages about monsters may have been lost, and a client may have left before it has run its actions.
            AnnounceSpawnsAgain();
            if (bWasDisconnected)
                a_vTriggerCtrl.OrNull()?.RunOrphans();
        }

        a_bOBJReady = true;
        if (Mode.JoinsRunningBattle)
            Start(OffBattleFieldStartScreen());
    }

    /// <summary>
    /// Removes the black screen at the end of the frame, when the hero has been drawn in their place.
    /// </summary>
    public IEnumerator OffBattleFieldStartScreen()
    {
        yield return Wait.EndOfFrame;
        m_vBlackSprite.OrNull()?.SetActive(false);
    }

    public void DoUpdateChannelLabel() => a_vGamePanel.OrNull()?.InitChannelDisplay(a_eStageType);

    /// <summary>
    /// Puts the main character into a team, and moves them to the place where the team starts. The stage's bot table
    /// lists these places, one for each team. In a team without a place, the hero stays where they are.
    /// </summary>
    public void ResetTeamProperty(byte btTEAM)
    {
        if (m_vMainChar.OrNull() is not { } vChar || StageRow is not { } vRow || !Mode.HasOtherPlayers)
            return;

        vChar.m_btTEAM = btTEAM;
        if (Mode.SavesDuringPlay)
            a_vGamePanel.OrNull()?.SaveGoldAndExp();

        // A hero is an ally of their own team, except that the defenders in a plunder are on the side of the monsters.
        vChar.a_eRelationType = Mode.RelationOf(btTEAM, btOwnTeam: btTEAM);
        var hasPlace = !Mode.IsPvp || vRow.a_vStageBotData?.Count > btTEAM;
        if (hasPlace && Mode.FindSpawnPoint(vChar, vRow) is { } vPlace)
        {
            vChar.ResetPOS(vPlace.a_vPosition);
            vChar.ResetROT(vPlace.a_vRotation);
            m_vNetstick.InitDIR(vChar.Owner.Rotation, vPlace.a_vPosition);
        }

        ShowTeam(vChar);
        Array.ForEach(m_vCharacterBOTs ?? [], ShowTeam);
        m_vCamera3D.OrNull()?.InitCameraBothSide(vChar.a_eRelationType == KQ_RelationType.alliance);
    }

    /// <summary>Called when another client in the room sends a message about its hero.</summary>
    public override void OnSESSION_MSG(CS_BROADCASTING vRecord, CC_PROTOCOL eKind)
    {
        switch (vRecord.sub)
        {
            case CC_CHAR_TRIGGER vMSG:
                OnCC_CHAR_TRIGGER(vMSG);
                break;
            case CC_CHAR_ACTION vMSG:
                OnCC_CHAR_ACTION(vMSG);
                break;
            case CC_CHAR_UNIT vMSG:
                OnCC_CHAR_UNIT(vMSG);
                break;
            case CC_FIXLOCATION vMSG:
                OnCC_FIXLOCATION(vMSG);
                break;
            case CC_MERCENARYSTATE vMSG:
                OnCC_MERCENARY_SKILL_STATE(vMSG);
                break;
            default:
                base.OnSESSION_MSG(vRecord, eKind);
                break;
        }
    }

    public virtual void OnCC_CHAR_TRIGGER(CC_CHAR_TRIGGER vMSG) =>
        OnCC_TRIGGER(FindCHAR(vMSG.m_lUnitID), vMSG.m_vTrigger, vMSG.m_iTriggerID);

    public virtual void OnCC_CHAR_ACTION(CC_CHAR_ACTION vMSG) =>
        OnCC_ACTION(FindCHAR(vMSG.m_lUnitID), vMSG.m_vAction, vMSG.m_iActionID, bDoAction: true);

    /// <summary>Called when another client reports the state of a hero, such as their place and health.</summary>
    public virtual void OnCC_CHAR_UNIT(CC_CHAR_UNIT vMSG)
    {
        if (FindCHAR(vMSG.m_lUnitID).OrNull() is not { } vChar)
            return;

        vChar.a_bIsAutoUNIT = vMSG.m_bAuto;
        vChar.OnCC_UNIT_DATA(vMSG.m_vDATA, bCharEnter: false);
        NotifyUpdate(vChar);
    }

    /// <summary>
    /// Called when another player introduces their hero, or when the room repeats the player's own introduction. If the
    /// hero is the one who hired this player as a mercenary, the service begins.
    /// </summary>
    public override void OnCC_ENTER(CC_ENTER vMSG)
    {
        base.OnCC_ENTER(vMSG);
        var vChar = FindCHAR(vMSG.m_lUnitID).OrNull();
        if (vChar == m_vMainChar)
            vChar = null;

        Mode.OnPlayerEntered(vMSG, vChar);
        if (m_vMainChar.OrNull() is not { } vMain || vChar == null)
            return;

        // Account of the player who has hired this one, or 0.
        var lHostID = KQ_ResMGR.a_inst.a_lMercenaryHost;
        var isMercenary = lHostID > 0 && KQ_ResMGR.a_inst.a_eMercenaryType != KQ_MercenaryType.None;
        if (isMercenary && lHostID == vMSG.m_lUnitID)
            StartMercenaryService(vMain, vChar);

        // Such a player earns points by being hired, which is the role Selection. Only the first call has an effect, so
        // it doesn't matter which hero has entered.
        var isHiredByOther = lHostID > 0 && lHostID != Account.a_lSerialNO;
        if (isHiredByOther)
            SetMercenaryRole(KQ_MercenaryKindType.Selection);
    }

    /// <summary>
    /// Adds a hero to the stage and to the player list. If the player has hired them as a mercenary, the player can
    /// give them commands from now on.
    /// </summary>
    /// <param name="vChar">The hero.</param>
    /// <param name="lHostID">Account that has hired the hero, or 0.</param>
    /// <param name="bMercenarySkill">True if the mercenary uses skills.</param>
    public override void RegCHAR(KQ_CharacterCtrl? vChar, long lHostID, bool bMercenarySkill)
    {
        base.RegCHAR(vChar, lHostID, bMercenarySkill);
        if (!vChar.Exists())
            return;

        NotifyList(KQ_NotifyType.Join, vChar.m_lUnitID, lHostID, bMercenarySkill);
        // Players who are mercenaries themselves can't give commands.
        var isHiredByPlayer = lHostID != 0 && lHostID == Account.a_lSerialNO;
        var isPlayerMercenary = a_eMercenaryKindType == KQ_MercenaryKindType.Selection;
        if (isHiredByPlayer && !isPlayerMercenary)
        {
            // The mercenary earns points for the player with their hits on bosses.
            a_dicCommandPoint.TryAdd(vChar.m_lUnitID, 0);
            a_dicIsCommanded[vChar.m_lUnitID] = true;
            SetMercenaryRole(KQ_MercenaryKindType.Command);
        }
        else if (a_dicIsCommanded.ContainsKey(vChar.m_lUnitID))
        {
            // The hits of this hero no longer earn points for the player.
            a_dicIsCommanded[vChar.m_lUnitID] = false;
        }
    }

    public override void UnRegCHAR(long lUnitID)
    {
        NotifyList(KQ_NotifyType.Quit, lUnitID, lHostID: 0, bMercenarySkill: true);
        base.UnRegCHAR(lUnitID);
    }

    /// <summary>Called when a player has left the room or lost the connection.</summary>
    public override void OnCS_LEAVE_ACK(KQ_Session vSession, CS_LEAVE_ACK vRecord)
    {
        // After the end, all players stay in the stage: the final ranking also lists those who have already left.
        if (Mode.IsOver)
            return;

        if (m_vMainChar.OrNull() is { } vMain && vRecord.lUserID != vMain.m_lUnitID)
        {
            Mode.OnLeaving(vRecord.lUserID);
            if (vMain.a_vMercenaryHost.OrNull()?.m_lUnitID == vRecord.lUserID)
                WaitForHostToReturn();
        }

        base.OnCS_LEAVE_ACK(vSession, vRecord);
    }

    /// <summary>Updates the entry of a player in the player list.</summary>
    private void NotifyUpdate(KQ_UnitBase vUnit) =>
        NotifyList(KQ_NotifyType.Update, vUnit.m_lUnitID, lHostID: 0, bMercenarySkill: true);

    /// <summary>
    /// Sends again what may have been lost with the connection. Without this, unsaved earnings would wait for the next
    /// drop, which may never come.
    /// </summary>
    private void RepeatLostMessages()
    {
        a_vGamePanel.OrNull()?.SendPacket_Reward(KQ_SendResourceType.All, 0);
        (Mode as FreeFightMode)?.OnReconnected();
        (Mode as FieldMode)?.SendClaim();
    }

    /// <summary>
    /// Prepares the hero when the player enters the room for the first time: team, place and full health.
    /// </summary>
    private void EnterRoom(byte btTeam)
    {
        DoUpdateChannelLabel();
        ResetTeamProperty(btTeam);
        if (m_vMainChar.OrNull() is { } vChar)
        {
            // Reports the hero's health to the room.
            vChar.SendCS_DEFEND_REQ(
                KQ_DefendAction.SetHP,
                btAttackType: 0,
                lAttackHost: 0,
                iDamage: vChar.a_iMaxHP,
                vChar.m_btTEAM,
                DamageType: null,
                DamageValue: null,
                fFreeFightAttackRate: 0,
                bSendNOW: true
            );

            // The hero has been moved while the screen is black. The name plate follows at once.
            if (OpensDark)
                vChar.m_vDynamicGaugeCtrl.OrNull()?.ResetPosition(vChar);
        }

        if (Mode.JoinsRunningBattle)
            CreateOBJ(KQ_ResMGR.a_inst.Load<SceneObject>(KQ_Constant.m_strBattleFieldCutScene), m_vRoot3D);

        Mode.OnHeroPlaced();
    }

    /// <summary>
    /// The player has come as a mercenary, and the player who hired them is there. Counts the service once for the list
    /// that mercenaries see at the end, and lets the hero follow.
    /// </summary>
    private void StartMercenaryService(KQ_CharacterCtrl vMain, KQ_CharacterCtrl vHost)
    {
        if (!vMain.a_bMercenaryReward)
        {
            KQ_ResMGR.a_inst.AddMercenaryLOG(KQ_StageType.mercenary, 1);
            KQ_ResMGR.a_inst.AddMercenaryLOG(a_eStageType, 1);
            vMain.a_bMercenaryReward = true;
        }

        vMain.ResetMercenaryHOST(vHost);
    }
}
