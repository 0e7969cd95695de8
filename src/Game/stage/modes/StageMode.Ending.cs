namespace Orvane.Game;

// How a stage ends, and what a stay has earned.
internal abstract partial class StageMode
{
    /// <summary>A room that is lost for good counts as a fight that is lost.</summary>
    public virtual bool IsLostWithRoom => false;

    /// <summary>A reward takes the whole screen when it is opened, and the window of the result gives way.</summary>
    public virtual bool GivesWayToRewards => false;

    /// <summary>The level's script leaves this cutscene to the mode.</summary>
    public virtual bool Directs(int iCutscene) => false;

    /// <summary>The fight is over.</summary>
    /// <returns>Whether the player has won.</returns>
    public virtual bool End(bool bFallen)
    {
        Play.DisarmBots();
        if (bFallen)
            Play.RaiseWinner();
        return true;
    }

    /// <summary>
    /// The room says that the fight has been decided. Who was there for its end is past this; whoever was away comes to the same end by it.
    /// </summary>
    public virtual void OnFightOver() => Play.FinishLevel();

    /// <summary>Hands all that the stay has earned to the service.</summary>
    public virtual IEnumerator Settle(KQ_StageData vRow, KQ_CharacterDB vHero, bool bWon, Callback? onFinish) =>
        SavesOnTheWay ? Play.SaveEarnings(onFinish) : Only(onFinish);

    /// <summary>A run is won, and its window not open yet.</summary>
    public virtual void Reward(KQ_StageData vRow, KQ_CharacterDB vHero, KQ_StageResult eGrade) { }

    public virtual void ShowOutcome(KQ_ResultCtrl vWindow, KQ_CharacterDB vHero, KQ_StageResult eResult, bool bSuccess)
    {
        vWindow.ResetStageResult(eResult, bSuccess, Play.a_vMainChar);
        vWindow.ResetITEMs(vHero.a_vStageITEMs.GetValueOrDefault((byte)0));
    }

    public virtual void ShowEarnings(KQ_ResultCtrl vWindow, KQ_CharacterDB vHero, bool bCleared) =>
        vWindow.ResetGold(vHero.a_lStageGold, vHero.a_lBonusGold);

    /// <summary>The window of a victory, a defeat or a death is open.</summary>
    public virtual void OnResult(KQ_CharacterDB vHero, bool bSuccess) { }

    public static IEnumerator Only(Callback? onFinish)
    {
        onFinish?.Run();
        yield break;
    }
}
