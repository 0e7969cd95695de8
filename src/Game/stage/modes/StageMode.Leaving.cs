namespace Orvane.Game;

// Ways out of the result window.
internal abstract partial class StageMode
{
    /// <summary>Leaves the stage through a button of the result window.</summary>
    /// <param name="vLoader">Loads the next scene, or null.</param>
    /// <param name="bWon">True if the player has won.</param>
    /// <param name="onLeft">Called when the earnings have been submitted. Usually loads the next scene.</param>
    public virtual void Leave(KQ_ResultCtrl vWindow, KQ_SceneLoader? vLoader, bool bWon, Callback? onLeft) =>
        vWindow.SubmitEarnings(bWon, onLeft);

    /// <summary>Leaves the stage during a pause, or after the hero's death in a shared stage.</summary>
    public virtual void Exit(KQ_ResultCtrl vWindow) => vWindow.NotMissionStageExit();

    /// <summary>Leaves a shared stage while the other players fight on.</summary>
    public virtual void LeaveDuringFight(KQ_ResultCtrl vWindow, KQ_SceneLoader? vLoader) { }

    /// <summary>Leaves the stage for the shop, after the player has clicked a hint.</summary>
    public virtual void LeaveForShop(KQ_ResultCtrl vWindow, KQ_SceneLoader vShop) => vWindow.OnLeaveStage(vShop);

    /// <summary>Leaves a stage that has nothing to submit.</summary>
    protected static void LeaveAtOnce(KQ_ResultCtrl vWindow, KQ_SceneLoader? vLoader)
    {
        if (vLoader.Exists())
            vLoader.LoadScene();
        else
            GameContext.Stage?.GoToTown();
    }
}
