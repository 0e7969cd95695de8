using static Orvane.Game.KQ_StageType;

namespace Orvane.Game;

// Whatever ends a stay in a stage settles it, and all ways lead through here: a door, the end of the fight or of its room, a plunder that
// calls, a restart, and the closed window.
public partial class KQ_PlayUI
{
    private const float SecondsBetweenSaves = 60;

    // Of a fight whose end is still on show, before its window opens.
    private bool? m_bVerdict;
    private float m_fUnsaved;

    /// <summary>Hands all that the stay has earned to the service. Whoever has not won has given up, and keeps his gains.</summary>
    public IEnumerator Settle(bool bWon, Callback? onFinish)
    {
        if (Row is not { } vRow || Account.GetCharacterDB() is not { } vHero)
            return Only(onFinish);

        return vRow.a_eType switch
        {
            mission => ReportRun(vRow, vHero, bWon, onFinish),
            subjugate or battlefield or realtimeraid => SaveEarnings(onFinish),
            daily or kaya or raid => Account.DoAPI_PVE_STAGE_RESULT(vRow.a_iID, bWon, onFinish),
            territory => Account.DoAPI_GUILD_TERRITORY_RESULT(vRow.a_iID, vHero.a_lTerritoryPoint, onFinish),
            plunder => ReportPlunder(vHero, bWon, onFinish),
            freefight when a_bFreeFightOver => KQ_FreeFightResultCtrl.OnFreefightExit(onFinish),
            freefight => ReportRun(vRow, vHero, bWon, onFinish),

            // The window of a match asks for the verdict by itself.
            arena when !ShowsOutcome => Account.DoAPI_1VS1ARENA_REULT(
                Account.a_lSerialNO, vHero.a_lSerialNO, vHero.a_iArenaSerialNo, btWIN: 0, onFinish),
            _ => Only(onFinish),
        };

        IEnumerator Only(Callback? onFinish)
        {
            ExecDelegate(onFinish);
            yield break;
        }
    }

    /// <summary>For an end that asks nobody: the game is closed, or has to start again. None when nothing is left to settle.</summary>
    public Routine? SettleAtOnce()
    {
        // On the account, since the scene may go before the answer comes.
        return this.Exists() && a_bGameStarted ? Account.Start(Settling()) : null;

        IEnumerator Settling()
        {
            if (m_bVerdict != null && a_vResultUI.Exists())
            {
                DropResultWindow();
                yield return null;
            }

            ShowVerdict();
            yield return Settle(ShowsOutcome && a_vResultUI!.HasWon, null);
            KQ_MissionMGR.a_inst.ProgressMission();
            yield return Account.DoAPI_MISSIONS_UPDATE(null);

            // A way out that was taken before has calls of its own.
            while (!Account.IsIdle)
                yield return null;
        }
    }

    /// <summary>Opens the window of a fight that has been decided, once.</summary>
    private void ShowVerdict()
    {
        if (m_bVerdict is not { } bSuccess)
            return;

        m_bVerdict = null;
        m_bRaidOver = a_eStageType == realtimeraid;
        ResetResultWindow(bNetworkFail: false, bSuccess, bPause: false, bDieUI: false);
        if (KQ_ResMGR.a_inst.a_lMercenaryHost != 0)
            a_vResultUI.OrNone()?.CountdownAndExit();

        EnableINPUT(true);
    }

    private static IEnumerator ReportRun(KQ_StageData vRow, KQ_CharacterDB vHero, bool bWon, Callback? onFinish) =>
        Account.DoAPI_STAGE_RESULT_ITEM(
            bSubjugateType: false, bWon, vRow.a_iID, iRepeatCount: 1, (int)((Stage.OrNone()?.a_vGamePanel.OrNone()?.a_fTimer ?? 0) + 1),
            vHero.a_lStageGold + BonusGold(vHero), vHero.a_lStageEXP + BonusEXP(vHero), bTutorial: false, onFinish);

    /// <summary>A field has no end of its own, and a crash must not cost the whole stay.</summary>
    private void SaveNowAndThen()
    {
        if (!(a_bIsField || a_eStageType == realtimeraid) || (m_fUnsaved += Time.Delta) < SecondsBetweenSaves)
            return;

        m_fUnsaved = 0;
        a_vGamePanel.OrNone()?.SendPacket_Reward(KQ_SendResourceType.Resource, 0);
        if (Account.IsIdle && Account.a_bDBSync)
            Start(SaveCounts());

        IEnumerator SaveCounts()
        {
            KQ_MissionMGR.a_inst.ProgressMission();
            yield return SetMercenaryPoint(null);
            yield return Account.DoAPI_MISSIONS_UPDATE(null);
        }
    }
}
