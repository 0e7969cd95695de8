namespace Orvane.Game.Tests;

public sealed class StageSceneryTests
{
    /// <summary>A raid and a trial take place on the same map, but only the raid is about the wyrm.</summary>
    [Theory]
    [InlineData(KQ_StageType.raid, true)]
    [InlineData(KQ_StageType.subjugate, false)]
    public void The_nest_of_the_wyrm_appears_only_in_its_raid(KQ_StageType type, bool isVisible)
    {
        using var game = new StageClient(type, scene: "stage_ember");

        // The nest is the only object that the map hides in some modes.
        var nest = Scenes.Find<KQ_StageObjCtrl>()!.m_vObjects![0]!;

        Assert.Equal(isVisible, nest.Active);
    }
}
