namespace Orvane.Game;

[ModeOf(KQ_StageType.arena)]
internal sealed class ArenaMode : OneOnOneMode
{
    public override string TitleKey => "text_key_ui_arena";

    public override IMAGE_TYPE? Icon => IMAGE_TYPE.arena_key;

    public override KQ_ResourceType Price => KQ_ResourceType.arena_key;

    public override KQ_StageDB NewRecord() => new KQ_ArenaDB();

    public override bool BringsBots => true;

    public override void OnHeroPlaced()
    {
        base.OnHeroPlaced();
        Play.Start(Play.OffBattleFieldStartScreen());
    }

    // The window of a match asks for the verdict by itself.
    public override IEnumerator SubmitEarnings(
        KQ_StageData vRow,
        KQ_CharacterDB vHero,
        bool bWon,
        Callback? onFinish
    ) =>
        Play.ShowsOutcome
            ? FinishAtOnce(onFinish)
            : Account.DoAPI_1VS1ARENA_REULT(
                Account.a_lSerialNO,
                vHero.a_lSerialNO,
                vHero.a_iArenaSerialNo,
                btWIN: 0,
                onFinish
            );

    public override void ShowOutcome(
        KQ_ResultCtrl vWindow,
        KQ_CharacterDB vHero,
        KQ_StageResult eResult,
        bool bSuccess
    ) => vWindow.ResetArenaResult(Play.a_vMainChar, bSuccess);
}

[ModeOf(KQ_StageType.duel)]
internal sealed class DuelMode : OneOnOneMode
{
    public override KQ_StageDB NewRecord() => new KQ_DuelDB();

    public override bool BringsBots => true;

    public override void Exit(KQ_ResultCtrl vWindow) => vWindow.ReturnTown();
}

[ModeOf(KQ_StageType.realtimeduel)]
internal sealed class LiveDuelMode : OneOnOneMode
{
    public override KQ_StageDB NewRecord() => new KQ_RTDuelDB();
}
