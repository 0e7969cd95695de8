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
    /// <returns>Always true. Other screens return false if the client is not in the game room.</returns>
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
    /// Called when the room refuses the login. Leads the player out of the stage. Returns false if the base class has
    /// already handled the error.
    /// </summary>
    public override bool OnSessionLoginError(int iError)
    {
        if (!base.OnSessionLoginError(iError))
            return false;

        if (iError == FightHasNotStarted)
        {
            // The player was too early, and returns to the menu of the guild war.
            OpenGuildTerritory(a_eStageType);
        }
        else if (iError == FightIsOver)
        {
            ShowExitResultWindow(bKick: false);
        }
        else if (iError == PlayerWasKicked)
        {
            ShowMessage("text_key_ui_kick_message", new Callback(this, nameof(LeaveAfterVote)), bTimer: false);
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
        // If the connection was lost again in the meantime, the room sends its objects once more after the next login.
        if (KQ_ResMGR.a_inst.a_vNetworkCtrl.IsReady())
            PlayInRoom(vSession);

        a_bOBJReady = true;
        if (Mode.JoinsRunningBattle)
            Start(OffBattleFieldStartScreen());
    }

    /// <summary>
    /// Finishes the login after the room has sent its objects: introduces the player to the others, and begins or
    /// continues play.
    /// </summary>
    private void PlayInRoom(KQ_Session vSession)
    {
        // Lets the player act, so it had to wait for the objects. Also removes the heroes of the other players, who
        // introduce themselves again.
        base.OnSessionLogin(vSession);
        CloseNetworkWaitUI();
        (Mode as MeleeMode)?.OnRoomReady();

        // Players who only watch a melee have no hero there.
        var isSpectator = m_vMainChar.OrNull()?.m_eMeleeBattleType == KQ_MeleeBattleType.Watch;
        if (!isSpectator)
            SendCC_ENTER(EveryoneInRoom);

        var bWasDisconnected = a_bGameStarted;
        StartGame();

        // The bot that this client controls in a free fight enters after its player.
        if (HasFreeFightBot && !GetBotChar(iIndex: 0).Exists())
            BotSendCC_ENTER(EveryoneInRoom);

        // Messages about monsters may have been lost while the player was away.
        AnnounceSpawnsAgain();

        // Another client may have left the room before it has run its actions. This client now runs them.
        if (bWasDisconnected)
            a_vTriggerCtrl.OrNull()?.RunOrphans();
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
    /// Puts the main character into a team, and moves them to the place where the team starts. Also asks the room for
    /// what they have earned in this stage before.
    /// </summary>
    public void ResetTeamProperty(byte btTEAM)
    {
        if (m_vMainChar.OrNull() is not { } vChar || StageRow is not { } vRow || !Mode.HasOtherPlayers)
            return;

        vChar.m_btTEAM = btTEAM;

        AskForSavedEarnings();

        // The defenders in a plunder are on the side of the monsters, so even their own heroes count as enemies.
        vChar.a_eRelationType = Mode.RelationOf(btTEAM, btOwnTeam: btTEAM);
        MoveToTeamPlace(vChar, vRow);
        ShowTeam(vChar);
        Array.ForEach(m_vCharacterBOTs ?? [], ShowTeam);

        // Allies start at the front of a field, and enemies at its end. The camera looks from there.
        var bStartsAtFront = vChar.a_eRelationType == KQ_RelationType.alliance;
        m_vCamera3D.OrNull()?.InitCameraBothSide(bStartsAtFront);
    }

    /// <summary>
    /// Saves the earnings, because the room replies with how much it has already saved in this stage.
    /// </summary>
    private void AskForSavedEarnings()
    {
        if (Mode.SavesDuringPlay)
            a_vGamePanel.OrNull()?.SaveGoldAndExp();
    }

    /// <summary>
    /// Moves the hero to the place where their team starts. If the team has no place, the hero stays where they are.
    /// </summary>
    private void MoveToTeamPlace(KQ_CharacterCtrl vChar, KQ_StageData vRow)
    {
        // The bot table lists the places, and some stages have fewer places than teams. In a melee, FindSpawnPoint
        // would send a team without a place to the place of another team.
        var iPlaces = vRow.a_vStageBotData?.Count ?? 0;
        var hasPlace = vChar.m_btTEAM < iPlaces;
        if (Mode.IsPvp && !hasPlace)
            return;

        if (Mode.FindSpawnPoint(vChar, vRow) is not { } vPlace)
            return;

        vChar.ResetPOS(vPlace.a_vPosition);
        vChar.ResetROT(vPlace.a_vRotation);
        m_vNetstick.InitDIR(vChar.Owner.Rotation, vPlace.a_vPosition);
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
        UpdatePlayerListEntry(vChar);
    }

    /// <summary>
    /// Called when another player introduces their hero, or when the room repeats the player's own introduction.
    /// </summary>
    public override void OnCC_ENTER(CC_ENTER vMSG)
    {
        base.OnCC_ENTER(vMSG);
        var vChar = FindCHAR(vMSG.m_lUnitID).OrNull();
        var vOtherHero = vChar == m_vMainChar ? null : vChar;
        Mode.OnPlayerEntered(vMSG, vOtherHero);
        if (m_vMainChar.OrNull() is { } vMain && vOtherHero != null)
            ServeAsMercenary(vMain, vOtherHero);
    }

    /// <summary>
    /// Called when another hero has entered. If the player serves somebody as a mercenary, shows the player's role. The
    /// service begins when the employer's hero enters.
    /// </summary>
    private void ServeAsMercenary(KQ_CharacterCtrl vMain, KQ_CharacterCtrl vEnteredHero)
    {
        var lEmployer = KQ_ResMGR.a_inst.a_lMercenaryHost;
        var isHired = lEmployer > 0 && lEmployer != Account.a_lSerialNO;
        if (!isHired)
            return;

        var isStillRegistered = KQ_ResMGR.a_inst.a_eMercenaryType != KQ_MercenaryType.None;
        var hasEmployerEntered = vEnteredHero.m_lUnitID == lEmployer;
        if (isStillRegistered && hasEmployerEntered)
            StartMercenaryService(vMain, vEnteredHero);

        // "Selection" is the role of a player who was hired.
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

        // Players who are mercenaries themselves can't give commands. Their role is called "Selection".
        var isHiredByPlayer = lHostID != 0 && lHostID == Account.a_lSerialNO;
        var isPlayerMercenary = a_eMercenaryKindType == KQ_MercenaryKindType.Selection;
        if (isHiredByPlayer && !isPlayerMercenary)
            TakeCommandOf(vChar.m_lUnitID);
        else
            StopCommanding(vChar.m_lUnitID);
    }

    /// <summary>Takes the command of a hero from the player, if that hero was their mercenary before.</summary>
    private void StopCommanding(long lHeroID)
    {
        if (a_dicIsCommanded.ContainsKey(lHeroID))
            a_dicIsCommanded[lHeroID] = false;
    }

    /// <summary>
    /// Lets the player command a mercenary. From now on, the mercenary's hits on bosses earn points for the player.
    /// </summary>
    private void TakeCommandOf(long lMercenaryID)
    {
        a_dicCommandPoint.TryAdd(lMercenaryID, 0);
        a_dicIsCommanded[lMercenaryID] = true;
        SetMercenaryRole(KQ_MercenaryKindType.Command);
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
    private void UpdatePlayerListEntry(KQ_UnitBase vUnit) =>
        NotifyList(KQ_NotifyType.Update, vUnit.m_lUnitID, lHostID: 0, bMercenarySkill: true);

    /// <summary>
    /// Sends again what may have been lost with the connection. Without this, unsaved earnings would wait for the next
    /// drop, which may never come.
    /// </summary>
    private void RepeatLostMessages()
    {
        a_vGamePanel.OrNull()?.SendPacket_Reward(KQ_SendResourceType.All, btEnd: 0);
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
            ReportFullHealth(vChar);

            // The screen is still black. When it gets bright, the name plate must already be above the hero, and not
            // glide there from the old place.
            if (OpensDark)
                vChar.m_vDynamicGaugeCtrl.OrNull()?.ResetPosition(vChar);
        }

        // A camera flight introduces the battlefield.
        if (Mode.JoinsRunningBattle)
            CreateOBJ(KQ_ResMGR.a_inst.Load<SceneObject>(KQ_Constant.m_strBattleFieldCutScene), m_vRoot3D);

        Mode.OnHeroPlaced();
    }

    private static void ReportFullHealth(KQ_CharacterCtrl vChar) =>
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

    /// <summary>
    /// The player has come as a mercenary, and the player who hired them is there. Counts the service once for the list
    /// that mercenaries see at the end, and lets the hero follow.
    /// </summary>
    private void StartMercenaryService(KQ_CharacterCtrl vMain, KQ_CharacterCtrl vHost)
    {
        if (!vMain.a_bMercenaryReward)
        {
            KQ_ResMGR.a_inst.AddMercenaryLOG(KQ_StageType.mercenary, iCount: 1);
            KQ_ResMGR.a_inst.AddMercenaryLOG(a_eStageType, iCount: 1);
            vMain.a_bMercenaryReward = true;
        }

        vMain.ResetMercenaryHOST(vHost);
    }
}
