namespace Orvane.Dev;

/// <summary>
/// A developers' way into any stage that the service will start: it opens once, as soon as a hero stands in the town.
/// </summary>
public sealed class StageDoor(int stageID)
{
    private bool opened;

    public void Look()
    {
        if (
            opened
            || KQ_ResMGR.a_inst.a_bIsSwitching
            || KQ_UIBase.a_vCurrentUI.OrNull() is not KQ_SquareUI { a_bLobbyfirstStarted: true } screen
        )
        {
            return;
        }

        var account = KQ_GlobalChartMGR.a_inst.a_vAccountCtrl;
        opened = true;
        var door = new SceneObject("door");
        var gate = door.Add(new KQ_StageCtrl { a_vLoader = door.Add<KQ_SceneLoader>(), a_iStageID = stageID });
        screen.StartWithInputLocked(
            account.DoAPI_STAGE_START(
                stageID,
                false,
                false,
                false,
                0,
                0,
                0,
                0,
                false,
                new Callback(gate, nameof(gate.LoadScene))
            )
        );
    }
}
