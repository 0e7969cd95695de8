namespace Orvane.Game;

// What happens during the fight.
internal sealed partial class FreeFightMode
{
    /// <summary>
    /// Time in which a player who has lost the connection can return to the room to get the final result.
    /// </summary>
    private const float SecondsToReturnForResult = 8;

    private bool m_bOver;

    /// <summary>True once this round has ended. The next round may already be running then.</summary>
    public override bool IsOver => m_bOver;

    public void Close() => m_bOver = true;

    /// <summary>Ends the round, or updates its remaining time.</summary>
    public override void OnStatus(CS_MELEESTATUS_ACK vRecord)
    {
        if (KQ_AccountCtrl.a_eFreeFightStatus == KQ_FreeFightStatusType.normal)
            Play.Start(EndRound());
        else if (!m_bOver)
            Play.a_vGamePanel.OrNull()?.ResetFreeFightTime(vRecord);
    }

    /// <summary>
    /// Removes the bot that this client has played for the room, when the player returns after a lost connection. The
    /// room server has removed it, and requests a new one if it is still needed.
    /// </summary>
    public void OnReconnected() => Play.DropFreeFightBot();

    /// <summary>Shows a new player's buffs. If it is this client's bot, takes control of it.</summary>
    public override void OnPlayerEntered(CC_ENTER vMSG, KQ_CharacterCtrl? vChar)
    {
        if (!vChar.Exists())
            return;

        if (vMSG.m_bBot && vMSG.m_vDATA.m_lHostID == Account.a_lSerialNO)
            Play.AdoptBot(vChar);

        foreach (var iBuffID in vChar.a_vBuffCMD.GetBuffIDList())
        {
            var fDuration = vChar.a_vBuffCMD.GetBuff(iBuffID)?.a_fDuration ?? 0;
            Play.a_vGamePanel.OrNull()?.MeleeEntranceBuffIcon(vMSG.m_lUnitID, iBuffID, fDuration);
            vChar.a_vDynamicGaugeCtrl.OrNull()?.ResetFreeFightBuffICON(iBuffID, (int)fDuration);
        }
    }

    public override void OnModeRecord(CC_RECORD? vMSG)
    {
        if (vMSG is CC_FREE_FIGHT_DATA vRecord)
            Play.OnCC_FREE_FIGHT_DATA(vRecord);
    }

    public override void OnLeaving(long lUserID) => Play.RemoveFreeFightChar(lUserID);

    public override void OnFightOver() => Play.ResetFreeFightResult();

    /// <summary>
    /// Ends the round for a player who has lost the connection for good. The player's bot is removed first, because it
    /// is no longer part of the result.
    /// </summary>
    public override void OnRoomLost()
    {
        Play.DropFreeFightBot();
        OnFightOver();
    }

    /// <summary>Adds points for a hit on another player. A stronger attack brings more points.</summary>
    public void AddPointsForHit(CS_DEFEND_ACK vHit, KQ_CharacterCtrl? vAttacker, KQ_UnitBase vTarget)
    {
        bool bHitsPlayer = vAttacker.Exists() && vTarget is KQ_CharacterCtrl;
        bool bBringsPoints = vHit.m_iDamage >= 0 && vHit.m_fFreeFightAttackRate > 0;
        if (bHitsPlayer && bBringsPoints)
            Play.SetFreeFightAttackPonit(vAttacker!, vHit.m_fFreeFightAttackRate);
    }

    public override void OnKill(KQ_CharacterCtrl vAttacker, KQ_CharacterCtrl vDefender) =>
        Play.FreeFightScore(vAttacker, vDefender);

    /// <summary>
    /// Opens the revival popup if it is not open. Called in every frame while the player's hero is dead.
    /// </summary>
    public void EnsureRevivalPopup()
    {
        var vRow = Play.StageRow;
        if (vRow != null && !m_bOver && !Play.a_vRevivalUI.Exists())
            Play.DoRevivalUI(vRow, Play.a_vMainChar!.a_iContinuityKILL);
    }

    /// <summary>Ends the hero's killing streak after a revival, unless the player has paid for it.</summary>
    public void OnRevival(KQ_CharacterCtrl vHero, bool bPaid)
    {
        if (bPaid)
            return;

        vHero.a_iContinuityKILL = 0;
        Play.a_vGamePanel.OrNull()?.OnFreeFightKillBoard(iKILL: 0, iPoint: 0, vHero.a_iBestContinuityKILL);
        Play.SendCC_FREE_FIGHT_DATA(Play.CheckSession(GROUP_TYPE.GAME_ROOM), vHero, KQ_OBJBase.EveryoneInRoom);
    }

    /// <summary>
    /// Claims the reward of a round that has ended, or reports a round that the player leaves early. If players close
    /// the game during a round, there is nothing to save.
    /// </summary>
    public override IEnumerator SubmitEarnings(KQ_StageData vRow, KQ_CharacterDB vHero, bool bWon, Callback? onFinish)
    {
        if (m_bOver)
            return KQ_FreeFightResultCtrl.OnFreefightExit(onFinish);
        return Client.Current.WantsToQuit ? FinishAtOnce(onFinish) : Play.ReportRun(vRow, vHero, bWon, onFinish);
    }

    public override void ShowOutcome(
        KQ_ResultCtrl vWindow,
        KQ_CharacterDB vHero,
        KQ_StageResult eResult,
        bool bSuccess
    ) => vWindow.ResetStageResult(eResult, bSuccess, Play.a_vMainChar);

    /// <summary>
    /// Shows the final result when the round has ended. If the player is disconnected at this moment, waits a little
    /// for their return, because only the room server knows the final points. If they don't return, the room is lost.
    /// </summary>
    private IEnumerator EndRound()
    {
        float fTimeLimit = Time.UnscaledNow + SecondsToReturnForResult;
        while (Play.a_bGameStarted && IsDisconnectedWithoutResult() && Time.UnscaledNow < fTimeLimit)
            yield return null;

        // Remember whether the player has returned, because Close() disconnects them in any case.
        bool bHasNotReturned = IsDisconnectedWithoutResult();
        Play.Start(KQ_ResMGR.a_inst.a_vNetworkCtrl.Close(GROUP_TYPE.GAME_ROOM));
        if (bHasNotReturned)
            OnRoomLost();
        else
            OnFightOver();

        // Once m_bOver is true, this client already shows the final result, and doesn't need the room for it.
        bool IsDisconnectedWithoutResult() => !Play.IsInRoom && !m_bOver;
    }
}
