namespace Orvane.Game;

// Entering a stage's room, and the players who come and go there.
public partial class KQ_PlayUI
{
    private const int LoginOver = 2;
    private const int LoginKicked = 3;
    private const int LoginNotStarted = 4;

    public override bool OnSessionLogin(KQ_Session vSession)
    {
        if (vSession.a_eType != GROUP_TYPE.GAME_ROOM)
            return true;

        // Saves that were lost with the connection can't wait for the next drop, which may never come.
        if (a_bGameStarted)
        {
            a_vGamePanel.OrNull()?.SendPacket_Reward(KQ_SendResourceType.All, 0);
            (Mode as FreeFightMode)?.OnReturn();
            (Mode as FieldMode)?.SendClaim();
        }
        else
        {
            TakePlace(vSession.a_btTEAM);
        }

        vSession.SendCS_OBJACT_LIST_REQ();
        m_vMainChar.OrNull()?.OnLoginGameSession();
        a_vGamePanel.OrNull()?.a_vPotionCtrl.OrNull()?.OnLoginGameSession();
        a_bOBJReady = false;
        KQ_NetworkCtrl.ClearNetSEQ();
        return true;
    }

    /// <summary>The fight stands still until the room is back, and the player must know why.</summary>
    public override void OnSessionClose(KQ_Session vSession, SOCK_ERROR eError)
    {
        if (
            eError is not (SOCK_ERROR.NONE or SOCK_ERROR.SELF)
            && a_bUseNET
            && a_bGameStarted
            && vSession.a_iDelayConnect == 0
        )
        {
            if (InputIsOn && !a_vResultUI.Exists())
                BeginNetworkWaitUI();

            SimpleMessageBox(Localization.Get("text_key_room_reconnecting"));
        }

        base.OnSessionClose(vSession, eError);
    }

    public override bool OnSessionLoginError(int iError)
    {
        if (!base.OnSessionLoginError(iError))
            return false;

        if (iError == LoginNotStarted)
        {
            OpenGuildTerritory(a_eStageType);
        }
        else if (iError == LoginOver)
        {
            ShowExitResultWindow(false);
        }
        else if (iError == LoginKicked)
        {
            ShowMessage("text_key_ui_kick_message", new Callback(this, nameof(LeaveExpelled)), bTimer: false);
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

    public override void OnCS_OBJACT_LIST_ACK(KQ_Session vSession, CS_OBJACT_LIST_ACK vRecord)
    {
        if (KQ_ResMGR.a_inst.a_vNetworkCtrl.IsReady())
        {
            base.OnSessionLogin(vSession);
            CloseNetworkWaitUI();
            (Mode as MeleeMode)?.OnRoomReady();

            // Also for a fighter of the melee field who has lost the connection: the others have taken him off their
            // fields.
            if (m_vMainChar.OrNull()?.m_eMeleeBattleType != KQ_MeleeBattleType.Watch)
                SendCC_ENTER(EveryoneInRoom);

            var bReturns = a_bGameStarted;
            StartGame();
            if (!GetBotChar(0).Exists() && m_btFreeFightBotTeam != byte.MaxValue && m_lFreeFightBotID != -1)
                BotSendCC_ENTER(EveryoneInRoom);

            AnnounceLostSpawns();
            if (bReturns)
                a_vTriggerCtrl.OrNull()?.RunOrphans();
        }

        a_bOBJReady = true;
        if (Mode.JoinsRunningBattle)
            Start(OffBattleFieldStartScreen());
    }

    public IEnumerator OffBattleFieldStartScreen()
    {
        yield return Wait.EndOfFrame;
        m_vBlackSprite.OrNull()?.SetActive(false);
    }

    public void DoUpdateChannelLabel() => a_vGamePanel.OrNull()?.InitChannelDisplay(a_eStageType);

    /// <summary>The rows of the stage's bots are the teams' places. Whose team has none stays where he is.</summary>
    public void ResetTeamProperty(byte btTEAM)
    {
        if (m_vMainChar.OrNull() is not { } vChar || Row is not { } vRow || !Mode.HasOtherPlayers)
            return;

        vChar.m_btTEAM = btTEAM;
        if (Mode.SavesDuringPlay)
            a_vGamePanel.OrNull()?.SendPacket_Reward(KQ_SendResourceType.Resource, 0);

        vChar.a_eRelationType = Mode.RelationOf(btTEAM, btTEAM);
        var bHasPlace = !Mode.IsPvp || vRow.a_vStageBotData?.Count > btTEAM;
        if (bHasPlace && Mode.FindSpawnPoint(vChar, vRow) is { } vPlace)
        {
            vChar.ResetPOS(vPlace.a_vPosition);
            vChar.ResetROT(vPlace.a_vRotation);
            m_vNetstick.InitDIR(vChar.Owner.Rotation, vPlace.a_vPosition);
        }

        ShowTeam(vChar);
        Array.ForEach(m_vCharacterBOTs ?? [], ShowTeam);
        m_vCamera3D.OrNull()?.InitCameraBothSide(vChar.a_eRelationType == KQ_RelationType.alliance);
    }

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
        OnCC_ACTION(FindCHAR(vMSG.m_lUnitID), vMSG.m_vAction, vMSG.m_iActionID, true);

    public virtual void OnCC_CHAR_UNIT(CC_CHAR_UNIT vMSG)
    {
        if (FindCHAR(vMSG.m_lUnitID).OrNull() is not { } vChar)
            return;

        vChar.a_bIsAutoUNIT = vMSG.m_bAuto;
        vChar.OnCC_UNIT_DATA(vMSG.m_vDATA, false);
        NotifyUpdate(vChar);
    }

    public override void OnCC_ENTER(CC_ENTER vMSG)
    {
        base.OnCC_ENTER(vMSG);
        var vChar = FindCHAR(vMSG.m_lUnitID).OrNull();
        if (vChar == m_vMainChar)
            vChar = null;

        Mode.OnPlayerEntered(vMSG, vChar);
        if (m_vMainChar.OrNull() is not { } vMain || vChar == null)
            return;

        var lHost = KQ_ResMGR.a_inst.a_lMercenaryHost;
        if (KQ_ResMGR.a_inst.a_eMercenaryType != KQ_MercenaryType.None && lHost > 0 && lHost == vMSG.m_lUnitID)
            Serve(vMain, vChar);

        if (lHost > 0 && lHost != Account.a_lSerialNO)
            TakeRole(KQ_MercenaryKindType.Selection);
    }

    public override void RegCHAR(KQ_CharacterCtrl? vChar, long lHostID, bool bMercenarySkill)
    {
        base.RegCHAR(vChar, lHostID, bMercenarySkill);
        if (!vChar.Exists())
            return;

        NotifyList(KQ_NotifyType.Join, vChar.m_lUnitID, lHostID, bMercenarySkill);
        if (lHostID != 0 && lHostID == Account.a_lSerialNO && a_eMercenaryKindType != KQ_MercenaryKindType.Selection)
        {
            a_dicCommandPoint.TryAdd(vChar.m_lUnitID, 0);
            a_dicCommandCheck[vChar.m_lUnitID] = true;
            TakeRole(KQ_MercenaryKindType.Command);
        }
        else if (a_dicCommandCheck.ContainsKey(vChar.m_lUnitID))
        {
            a_dicCommandCheck[vChar.m_lUnitID] = false;
        }
    }

    public override void UnRegCHAR(long lUnitID)
    {
        NotifyList(KQ_NotifyType.Quit, lUnitID, 0, bMercenarySkill: true);
        base.UnRegCHAR(lUnitID);
    }

    public override void OnCS_LEAVE_ACK(KQ_Session vSession, CS_LEAVE_ACK vRecord)
    {
        // The final board is yet to come, and lists also those whose game was quicker to leave the room.
        if (Mode.IsOver)
            return;

        if (m_vMainChar.OrNull() is { } vMain && vRecord.lUserID != vMain.m_lUnitID)
        {
            Mode.OnLeaving(vRecord.lUserID);
            if (vMain.a_vMercenaryHost.OrNull()?.m_lUnitID == vRecord.lUserID)
                MissHost();
        }

        base.OnCS_LEAVE_ACK(vSession, vRecord);
    }

    private void NotifyUpdate(KQ_UnitBase vUnit) =>
        NotifyList(KQ_NotifyType.Update, vUnit.m_lUnitID, 0, bMercenarySkill: true);

    private void TakePlace(byte btTeam)
    {
        DoUpdateChannelLabel();
        ResetTeamProperty(btTeam);
        if (m_vMainChar.OrNull() is { } vChar)
        {
            vChar.SendCS_DEFEND_REQ(
                KQ_DefendAction.SetHP,
                0,
                0,
                vChar.a_iMaxHP,
                vChar.m_btTEAM,
                null,
                null,
                0,
                bSendNOW: true
            );
            if (OpensDark)
                vChar.m_vDynamicGaugeCtrl.OrNull()?.ResetPosition(vChar);
        }

        if (Mode.JoinsRunningBattle)
            CreateOBJ(KQ_ResMGR.a_inst.Load<SceneObject>(KQ_Constant.m_strBattleFieldCutScene), m_vRoot3D);

        Mode.OnHeroPlaced();
    }

    private void Serve(KQ_CharacterCtrl vMain, KQ_CharacterCtrl vHost)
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
