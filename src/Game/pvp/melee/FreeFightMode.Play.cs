namespace Orvane.Game;

internal sealed partial class FreeFightMode
{
    private const float SecondsToHearTheRoom = 8;

    private bool m_bOver;

    /// <summary>This stage's round has ended, whatever the status says of a later one.</summary>
    public override bool IsOver => m_bOver;

    public void Close() => m_bOver = true;

    public override void OnStatus(CS_MELEESTATUS_ACK vRecord)
    {
        if (KQ_AccountCtrl.a_eFreeFightStatus == KQ_FreeFightStatusType.normal)
            Play.Start(EndRound());
        else if (!m_bOver)
            Play.a_vGamePanel.OrNull()?.ResetFreeFightTime(vRecord);
    }

    /// <summary>
    /// The room takes a bot away with its host's connection, and gives a new one if there is still need.
    /// </summary>
    public void OnReturn() => Play.DropFreeFightBot();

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
        if (vMSG is CC_FREE_FIGHT_DATA vStanding)
            Play.OnCC_FREE_FIGHT_DATA(vStanding);
    }

    public override void OnLeaving(long lUserID) => Play.RemoveFreeFightChar(lUserID);

    public override void OnFightOver() => Play.ResetFreeFightResult();

    /// <summary>
    /// The room keeps a fighter's place to the end of the round, so it is over for whoever is not let back in. His bot
    /// has gone with his connection, and stands on nobody else's board.
    /// </summary>
    public override void OnRoomLost()
    {
        Play.DropFreeFightBot();
        OnFightOver();
    }

    /// <summary>Each blow at another player is worth something, by how hard it was.</summary>
    public void CountBlow(CS_DEFEND_ACK vHit, KQ_CharacterCtrl? vAttacker, KQ_UnitBase vTarget)
    {
        if (
            vAttacker.Exists()
            && vTarget is KQ_CharacterCtrl
            && vHit is { m_iDamage: >= 0, m_fFreeFightAttackRate: > 0 }
        )
        {
            Play.SetFreeFightAttackPonit(vAttacker, vHit.m_fFreeFightAttackRate);
        }
    }

    public override void OnKill(KQ_CharacterCtrl vAttacker, KQ_CharacterCtrl vDefender) =>
        Play.FreeFightScore(vAttacker, vDefender);

    public void OnFallen()
    {
        if (!Play.a_vRevivalUI.Exists() && !m_bOver && Play.Row is { } vRow)
            Play.DoRevivalUI(vRow, Play.a_vMainChar!.a_iContinuityKILL);
    }

    /// <summary>Only who pays keeps his streak.</summary>
    public void OnRevival(KQ_CharacterCtrl vHero, bool bPaid)
    {
        if (bPaid)
            return;

        vHero.a_iContinuityKILL = 0;
        Play.a_vGamePanel.OrNull()?.OnFreeFightKillBoard(0, 0, vHero.a_iBestContinuityKILL);
        Play.SendCC_FREE_FIGHT_DATA(Play.CheckSession(GROUP_TYPE.GAME_ROOM), vHero, KQ_OBJBase.EveryoneInRoom);
    }

    public override IEnumerator SubmitEarnings(
        KQ_StageData vRow,
        KQ_CharacterDB vHero,
        bool bWon,
        Callback? onFinish
    ) => m_bOver ? KQ_FreeFightResultCtrl.OnFreefightExit(onFinish) : Play.ReportRun(vRow, vHero, bWon, onFinish);

    public override void ShowOutcome(
        KQ_ResultCtrl vWindow,
        KQ_CharacterDB vHero,
        KQ_StageResult eResult,
        bool bSuccess
    ) => vWindow.ResetStageResult(eResult, bSuccess, Play.a_vMainChar);

    /// <summary>
    /// Whoever is cut off has heard it elsewhere. Who has fought, and how well, only the room can tell him.
    /// </summary>
    private IEnumerator EndRound()
    {
        var fDue = Time.UnscaledNow + SecondsToHearTheRoom;
        while (Play.a_bGameStarted && !Play.IsInRoom && !m_bOver && Time.UnscaledNow < fDue)
            yield return null;

        var bLost = !Play.IsInRoom && !m_bOver;
        Play.Start(KQ_ResMGR.a_inst.a_vNetworkCtrl.Close(GROUP_TYPE.GAME_ROOM));
        if (bLost)
            OnRoomLost();
        else
            OnFightOver();
    }
}
