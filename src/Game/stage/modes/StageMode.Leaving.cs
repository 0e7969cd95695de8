namespace Orvane.Game;

// The ways out of the result window.
internal abstract partial class StageMode
{
    /// <summary>
    /// The exit takes effect without a countdown that could still be called off, so the back key asks first.
    /// </summary>
    public virtual bool ExitsAtOnce => false;

    /// <summary>Ends the stay by a button that leads to the loader's scene, or where <paramref name="onLeft"/>
    /// does.</summary>
    public virtual void Leave(KQ_ResultCtrl vWindow, KQ_SceneLoader? vLoader, bool bWon, Callback? onLeft) =>
        vWindow.SubmitEarnings(bWon, onLeft);

    /// <summary>The exit of a pause, or of a fall in a shared stage.</summary>
    public virtual void Exit(KQ_ResultCtrl vWindow) => vWindow.NotMissionStageExit();

    /// <summary>Leaves a shared stage while play there goes on.</summary>
    public virtual void LeaveDuringFight(KQ_ResultCtrl vWindow, KQ_SceneLoader? vLoader) { }

    /// <summary>Follows a hint into the shop.</summary>
    public virtual void LeaveForShop(KQ_ResultCtrl vWindow, KQ_SceneLoader vShop) => vWindow.OnLeaveStage(vShop);

    /// <summary>For a stage that has nothing to settle.</summary>
    protected static void LeaveAtOnce(KQ_ResultCtrl vWindow, KQ_SceneLoader? vLoader)
    {
        if (!vLoader.Exists())
            GameContext.Stage?.GoToTown();
        else
            vLoader.LoadScene();
    }
}
