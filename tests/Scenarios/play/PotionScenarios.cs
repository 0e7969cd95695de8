namespace Orvane.Scenarios;

public sealed class PotionScenarios
{
    [Fact]
    public void In_a_shared_stage_the_rooms_answer_heals_and_counts_the_potion()
    {
        using var scenario = new Scenario();
        var player = scenario.Start().SignIn().CreateHero("burster");
        player.AddLayouts(("scenes/shared", $"""
            <scene base="plain">
              <SharedPotionStage />
              <KQ_GamePanelCtrl m_vPotionCtrl="#button/potion" />
              <change of="#root"><use id="button" template="{KQ_PotionCtrl.Template}" /></change>
            </scene>
            """));
        player.GoTo("shared");
        var stage = (SharedPotionStage)KQ_UIBase.a_vCurrentUI!;
        stage.InitGameSession();
        player.WaitFor(() => player.IsOnline(GROUP_TYPE.GAME_ROOM) && player.CanTap("drink"));

        var (hero, potion) = (stage.a_vMainChar!, stage.a_vGamePanel!.a_vPotionCtrl!);
        hero.a_iHP--;
        potion.DoUsingPotion();
        Assert.Equal((hero.a_iMaxHP - 1, 9), (hero.a_iHP, potion.a_iHavePotion));

        player.WaitFor(() => hero.a_iHP == hero.a_iMaxHP);
        Assert.Equal(8, potion.a_iHavePotion);
    }
}

public sealed class SharedPotionStage : KQ_PlayUI
{
    public override bool a_bUseNET => true;

    protected override void OnFirstFrame()
    {
        base.OnFirstFrame();
        var account = KQ_GlobalChartMGR.a_inst.a_vAccountCtrl;
        account.a_iHPPotion = 9;
        m_vMainChar = new SceneObject("hero").Add(new KQ_CharacterCtrl { m_eUnitTYPE = KQ_UnitType.Char, m_lUnitID = account.a_lSerialNO });
        m_vMainChar.ResetDB(account.GetCharacterDB(), null, default, default, default, 0, 0);
        a_vGamePanel = Scenes.Find<KQ_GamePanelCtrl>()!;
        a_vGamePanel.a_vPotionCtrl!.ResetCTRL(KQ_GlobalChartMGR.a_inst.GetData<KQ_StageData>(KQ_ChartType.Stage, 10100), m_vMainChar);
    }
}
