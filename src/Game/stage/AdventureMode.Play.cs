namespace Orvane.Game;

// Play and earnings of an adventure. A better grade and boosts raise what it pays.
internal sealed partial class AdventureMode
{
    public override bool ReportsRunAtEnd => true;

    public override void Open(KQ_GamePanelCtrl vPanel)
    {
        vPanel.ShowTimer(true);
        vPanel.ShowGainResourceLabel(true);
        Play.CreateFX(EnemyTrail.Template);
        if (Play.Hero?.a_vAncientForce != null)
            Play.a_vBuffRoot?.AddNoBuffItem(KQ_NoBuff.AncientSoul);
    }

    public override IEnumerator SubmitEarnings(
        KQ_StageData vRow,
        KQ_CharacterDB vHero,
        bool bWon,
        Callback? onFinish
    ) => Play.ReportRun(vRow, vHero, bWon, onFinish);

    /// <summary>
    /// Pays the reward of a victory: gold and experience of the stage, and then the bonuses for the grade and for
    /// boosts. Each bonus is a share of what the monsters and the stage have paid, rounded down. Bonuses are counted
    /// separately, so none of them raises another.
    /// </summary>
    public void Reward(KQ_StageData vRow, KQ_CharacterDB vHero, KQ_StageResult eGrade)
    {
        PayStage(vRow, vHero);

        // The lowest grade has no bonus.
        if (eGrade != KQ_StageResult.NotBad)
            PayForGrade(vHero, eGrade);

        if (Account.a_iUsedBoostGold > 0)
            vHero.BoostGold((long)(vHero.a_lStageGold * KQ_BoostData.RateOf(KQ_BoostType.Gold)));

        if (Account.a_iUsedBoostEXP > 0)
            vHero.BoostEXP((long)(vHero.a_lStageEXP * KQ_BoostData.RateOf(KQ_BoostType.Exp)));
    }

    /// <summary>Pays gold and experience of the stage, and what running bonus events add to them.</summary>
    private static void PayStage(KQ_StageData vRow, KQ_CharacterDB vHero)
    {
        vHero.AddEXP(vRow.a_lEXP, fEventEXP: vHero.GetEventEXP(vRow.a_lEXP));
        vHero.AddGold(vRow.a_lGold);
        vHero.EventGold(vRow.a_lGold);
    }

    /// <summary>
    /// What the hero has earned so far is the pay for the lowest grade, NotBad. This adds the difference to a better
    /// one.
    /// </summary>
    private static void PayForGrade(KQ_CharacterDB vHero, KQ_StageResult eGrade)
    {
        var fBonus = KQ_FormulaData.GetRewardRATE(eGrade) - KQ_FormulaData.GetRewardRATE(KQ_StageResult.NotBad);
        vHero.RewardGold((long)(fBonus * vHero.a_lStageGold));
        vHero.RewardEXP((long)(fBonus * vHero.a_lStageEXP));
    }

    /// <summary>
    /// Shows gold, experience and merit. Without a victory, also lets the service pay what the hero has earned so far,
    /// because the player may close the game while the window is open.
    /// </summary>
    public override void ShowEarnings(KQ_ResultCtrl vWindow, KQ_CharacterDB vHero, bool bCleared)
    {
        base.ShowEarnings(vWindow, vHero, bCleared);
        vWindow.ResetExp(vHero.a_lStageEXP, vHero.a_lBonusEXP);
        vWindow.ResetMerit(bCleared ? KQ_SuppressResultCtrl.MeritOfARun : 0, bSHOW: true);
        if (!bCleared)
        {
            Account.Start(
                Account.DoAPI_STAGE_EARNED(Play.StageRow!.a_iID, vHero.GetTotalStageGold(), vHero.GetTotalStageExp())
            );
        }
    }

    /// <summary>Counts the run for the missions.</summary>
    public void OnResult(KQ_CharacterDB vHero, bool bSuccess) => Play.ProgressMission(bSuccess);
}
