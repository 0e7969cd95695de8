namespace Orvane.Game;

// End of a stage, and what the player has earned.
internal abstract partial class StageMode
{
    /// <summary>True if the result window is hidden while a reward is shown on the whole screen.</summary>
    public virtual bool HidesResultForRewards => false;

    /// <summary>
    /// Called when the room says that the fight is decided. Clients that were disconnected end the stage now. On all
    /// others, the level script has already ended it.
    /// </summary>
    public virtual void OnFightOver() => Play.FinishLevel();

    /// <summary>Creates the web call that sends the service everything that the player has earned.</summary>
    public virtual IEnumerator SubmitEarnings(KQ_StageData vRow, KQ_CharacterDB vHero, bool bWon, Callback? onFinish) =>
        SavesDuringPlay ? Play.SaveEarnings(onFinish) : FinishAtOnce(onFinish);

    /// <summary>Fills the result window for the outcome of the stage.</summary>
    public virtual void ShowOutcome(KQ_ResultCtrl vWindow, KQ_CharacterDB vHero, KQ_StageResult eResult, bool bSuccess)
    {
        vWindow.ResetStageResult(eResult, bSuccess, Play.a_vMainChar);
        vWindow.ResetITEMs(vHero.a_vStageITEMs.GetValueOrDefault((byte)0));
    }

    /// <summary>Shows gold and other earnings in the result window.</summary>
    public virtual void ShowEarnings(KQ_ResultCtrl vWindow, KQ_CharacterDB vHero, bool bCleared) =>
        vWindow.ResetGold(vHero.a_lStageGold, vHero.a_lBonusGold);

    /// <summary>For modes that have nothing to submit: only calls the callback.</summary>
    public static IEnumerator FinishAtOnce(Callback? onFinish)
    {
        onFinish?.Run();
        yield break;
    }
}
