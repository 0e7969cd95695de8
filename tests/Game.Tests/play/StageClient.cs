namespace Orvane.Game.Tests;

/// <summary>A client with a hero in the real stage scene, without the service. The level's script is empty.</summary>
public sealed class StageClient : GameClient
{
    public const int StageID = 77;

    /// <param name="cells">
    /// Cells of the stage's table row. Its id and its time limits of 40, 60 and 120 seconds are added.
    /// </param>
    public StageClient(string cells = "btType=0", Action? prepare = null, string scene = "stage_fields")
    {
        TestTables.Load();
        TestTables.Fill(
            KQ_ChartType.Stage,
            $"iID={StageID} fTime0=40 fTime1=60 fTime2=120 iDropMAX=2 iChapter=4 {cells}"
        );
        SampleGame.Begin();
        KQ_ResMGR.a_inst.a_bOFFLINE = true;
        KQ_ResMGR.a_inst.a_iCurrentStageID = StageID;
        prepare?.Invoke();
        GoTo(scene);
        WaitFor(() => Stage.a_vMainChar.Exists());
        Step();
    }

    public KQ_PlayUI Stage => (KQ_PlayUI)KQ_UIBase.a_vCurrentUI!;

    public KQ_GamePanelCtrl Panel => Stage.a_vGamePanel!;

    public KQ_CharacterDB Hero => SampleGame.Account.GetCharacterDB()!;

    /// <summary>Lets whole seconds pass in frames of a quarter of a second.</summary>
    public void Skip(int seconds) => Step(4 * seconds, 0.25f);
}
