namespace Orvane.Game;

// An adventure is a run against the clock, whose grade and boosts raise what it pays.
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
    /// Grade and boosts are shares of all that the stage gave, its own reward included, each cut to a whole number.
    /// </summary>
    public void Reward(KQ_StageData vRow, KQ_CharacterDB vHero, KQ_StageResult eGrade)
    {
        vHero.AddEXP(vRow.a_lEXP, vHero.GetEventEXP(vRow.a_lEXP));
        vHero.AddGold(vRow.a_lGold);

        // However the dice fell, whoever wins a stage for the first time has something to put on.
        if (!vHero.HasCleared(vRow) && vHero.a_vStageITEMs.GetValueOrDefault((byte)0) is not [_, ..])
            vHero.AddDropITEM(vRow.a_vDropGroup, 0);

        vHero.EventGold(vRow.a_lGold);
        if (eGrade != KQ_StageResult.NotBad)
        {
            var fRate = KQ_FormulaData.GetRewardRATE(eGrade) - KQ_FormulaData.GetRewardRATE(KQ_StageResult.NotBad);
            vHero.RewardGold((long)(fRate * vHero.a_lStageGold));
            vHero.RewardEXP((long)(fRate * vHero.a_lStageEXP));
        }

        if (Account.a_iUsedBoostGold > 0)
            vHero.BoostGold((long)(vHero.a_lStageGold * KQ_BoostData.RateOf(KQ_BoostType.Gold)));

        if (Account.a_iUsedBoostEXP > 0)
            vHero.BoostEXP((long)(vHero.a_lStageEXP * KQ_BoostData.RateOf(KQ_BoostType.Exp)));
    }

    public override void ShowEarnings(KQ_ResultCtrl vWindow, KQ_CharacterDB vHero, bool bCleared)
    {
        base.ShowEarnings(vWindow, vHero, bCleared);
        vWindow.ResetExp(vHero.a_lStageEXP, vHero.a_lBonusEXP);
        vWindow.ResetMerit(bCleared ? KQ_SuppressResultCtrl.MeritOfARun : 0, true);
        if (!bCleared)
        {
            Account.Start(
                Account.DoAPI_STAGE_EARNED(Play.Row!.a_iID, vHero.GetTotalStageGold(), vHero.GetTotalStageExp())
            );
        }
    }

    public void OnResult(KQ_CharacterDB vHero, bool bSuccess) => Play.ProgressMission(bSuccess);
}
