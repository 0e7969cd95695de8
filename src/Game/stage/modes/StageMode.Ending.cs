namespace Orvane.Game;

// How a stage ends, and what a stay has earned.
internal abstract partial class StageMode
{
    /// <summary>A reward takes the whole screen when it is opened, and the window of the result gives way.</summary>
    public virtual bool HidesResultForRewards => false;

    /// <summary>
    /// The room says that the fight has been decided. Who was there for its end is past this; whoever was away comes to
    /// the same end by it.
    /// </summary>
    public virtual void OnFightOver() => Play.FinishLevel();

    /// <summary>Hands all that the stay has earned to the service.</summary>
    public virtual IEnumerator SubmitEarnings(KQ_StageData vRow, KQ_CharacterDB vHero, bool bWon, Callback? onFinish) =>
        SavesDuringPlay ? Play.SaveEarnings(onFinish) : FinishAtOnce(onFinish);

    public virtual void ShowOutcome(KQ_ResultCtrl vWindow, KQ_CharacterDB vHero, KQ_StageResult eResult, bool bSuccess)
    {
        vWindow.ResetStageResult(eResult, bSuccess, Play.a_vMainChar);
        vWindow.ResetITEMs(vHero.a_vStageITEMs.GetValueOrDefault((byte)0));
    }

    public virtual void ShowEarnings(KQ_ResultCtrl vWindow, KQ_CharacterDB vHero, bool bCleared) =>
        vWindow.ResetGold(vHero.a_lStageGold, vHero.a_lBonusGold);

    public static IEnumerator FinishAtOnce(Callback? onFinish)
    {
        onFinish?.Run();
        yield break;
    }
}
