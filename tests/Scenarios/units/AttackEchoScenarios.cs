namespace Orvane.Scenarios;

public sealed class AttackEchoScenarios
{
    [Fact]
    public void Combos_run_through_the_room_and_a_lost_echo_blocks_movement_for_three_seconds()
    {
        using var scenario = new Scenario();
        var player = scenario.StartHero("ui_scene_skill", level: 5);
        player.AddLayouts(
            (
                "scenes/echo",
                """
                <scene base="plain">
                  <EchoStage m_vGameUIs="#controls" m_vCamera3D="#follower/control" />
                  <NavSurface Polygons="-20 0 -20, 20 0 -20, 20 0 20, -20 0 20" />
                  <use id="follower" template="Prefabs/Units/camera" />
                  <change of="#root"><object id="controls" size="fill" /></change>
                </scene>
                """
            )
        );
        player.GoTo("echo");
        var stage = (EchoStage)KQ_UIBase.a_vCurrentUI!;
        stage.InitGameSession();
        player.WaitFor(() => player.IsOnline(GROUP_TYPE.GAME_ROOM) && stage.EnableKeyINPUT());
        var hero = stage.a_vMainChar!;

        player.Feed.KeyDown(Key.J);
        player.WaitFor(() => stage.Blows.Count == 4);
        player.Feed.KeyUp(Key.J);
        Assert.Equal([0, 1, 2, 0], stage.Blows);
        player.Wait(2);

        stage.IsDeaf = true;
        player.Press(Key.J);
        player.Feed.KeyDown(Key.A);
        var place = hero.Owner.Position;
        player.Wait(2.8f);
        Assert.Equal(place, hero.Owner.Position);
        player.Wait(0.5f);
        Assert.True(hero.Owner.Position.X < place.X - 1);
    }
}

public sealed class EchoStage : KQ_PlayUI
{
    public bool IsDeaf { get; set; }

    /// <summary>The animation blend of each attack that the hero has made.</summary>
    public List<int> Blows { get; } = [];

    public override bool a_bUseNET => true;

    public override void OnSESSION_MSG(CS_BROADCASTING vRecord, CC_PROTOCOL eKind)
    {
        if (IsDeaf || vRecord.sub is not CC_CHAR_UNIT state)
            return;

        m_vMainChar!.OnCC_UNIT_DATA(state.m_vDATA, false);
        if (state.m_vDATA.m_iSKILL > 0)
            Blows.Add(m_vMainChar.a_vActiveSkill!.GetBlend());
    }

    protected override void OnFirstFrame()
    {
        base.OnFirstFrame();
        InitMainChar(default, default);
        a_bOBJReady = true;
    }
}
