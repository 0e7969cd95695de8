namespace Orvane.Dev;

/// <summary>
/// Enters a stage as soon as the player's hero is in the town, without the menu of its mode. Developers use this with
/// the option --stage. The service must still allow the stage.
/// </summary>
public sealed class StageDoor(int stageID)
{
    private bool hasStarted;

    /// <summary>Runs in every frame. Starts the stage when the town is ready, and only once.</summary>
    public void Update()
    {
        if (hasStarted || KQ_ResMGR.a_inst.a_bIsSwitching)
            return;

        if (KQ_UIBase.a_vCurrentUI.OrNull() is KQ_SquareUI { a_bLobbyfirstStarted: true } town)
        {
            hasStarted = true;
            StartStage(town);
        }
    }

    /// <summary>Asks the service to start the stage, and opens its scene after the reply.</summary>
    private void StartStage(KQ_SquareUI town)
    {
        var door = new SceneObject("door");
        var loader = door.Add<KQ_SceneLoader>();
        var stage = door.Add(new KQ_StageCtrl { a_vLoader = loader, a_iStageID = stageID });
        var onStarted = new Callback(stage, nameof(stage.LoadScene));
        var account = KQ_GlobalChartMGR.a_inst.a_vAccountCtrl;
        town.StartWithInputLocked(account.DoAPI_STAGE_START(stageID, onFinish: onStarted));
    }
}
