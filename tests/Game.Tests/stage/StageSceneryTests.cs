namespace Orvane.Game.Tests;

public sealed class StageSceneryTests
{
    [Theory]
    [InlineData(KQ_StageType.raid, true)]
    [InlineData(KQ_StageType.subjugate, false)]
    public void The_wyrms_nest_appears_only_in_its_raid_and_not_in_the_trial_on_the_same_map(
        KQ_StageType type,
        bool isThere
    )
    {
        using var game = new StageClient(type, scene: "stage_ember");
        Assert.Equal(isThere, Scenes.Find<KQ_StageObjCtrl>()!.m_vObjects![0]!.Active);
    }
}
