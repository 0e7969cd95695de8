namespace Orvane.Scenarios;

/// <summary>
/// In a shared stage, the game sends each attack to the room, and the hero attacks when the room sends it back.
/// </summary>
public sealed class AttackEchoScenarios : IDisposable
{
    private readonly Scenario scenario = new();

    public void Dispose() => scenario.Dispose();

    [Fact]
    public void Holding_the_attack_key_plays_the_three_attacks_of_a_combo_in_turn()
    {
        var player = EnterSharedStage(out var stage);

        // Hold the attack key. The three attacks have the numbers 0 to 2.
        player.InputQueue.KeyDown(Key.J);
        player.WaitFor(() => stage.Attacks.Count == 4);

        // After the third attack, the combo begins again.
        Assert.Equal([0, 1, 2, 0], stage.Attacks);
    }

    [Fact]
    public void An_attack_that_the_room_does_not_send_back_stops_the_hero_for_three_seconds_at_most()
    {
        var player = EnterSharedStage(out var stage);
        var hero = stage.a_vMainChar!.Owner;
        var start = hero.Position;

        // Attack, and then try to walk to the left. The hero waits for the room, whose messages get lost.
        stage.IgnoresRoom = true;
        player.Press(Key.J);
        player.InputQueue.KeyDown(Key.A);
        player.Wait(2.8f);
        Assert.Equal(start, hero.Position);

        // After three seconds, the hero walks.
        player.Wait(0.5f);
        Assert.True(hero.Position.X < start.X - 1);
    }

    /// <summary>Enters a stage with one enemy, which records the hero's attacks.</summary>
    private Player EnterSharedStage(out EchoStage stage)
    {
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
        var echoStage = (EchoStage)KQ_UIBase.a_vCurrentUI!;
        echoStage.InitGameSession();
        player.WaitFor(() => player.IsConnectedTo(GROUP_TYPE.GAME_ROOM) && echoStage.EnableKeyINPUT());
        var enemy = echoStage.AddEnemy(new Vector3(0, 0, 2));
        player.WaitFor(enemy.CanControl);
        stage = echoStage;
        return player;
    }
}

public sealed class EchoStage : KQ_PlayUI
{
    /// <summary>True to drop everything that the room sends back.</summary>
    public bool IgnoresRoom { get; set; }

    /// <summary>The hero's attacks so far: 0 to 2 are the three attacks of a combo.</summary>
    public List<int> Attacks { get; } = [];

    public override bool a_bUseNET => true;

    public override void OnSESSION_MSG(CS_BROADCASTING vRecord, CC_PROTOCOL eKind)
    {
        if (IgnoresRoom || vRecord.sub is not CC_CHAR_UNIT state)
            return;

        m_vMainChar!.OnCC_UNIT_DATA(state.m_vDATA, bCharEnter: false);
        bool isAttack = state.m_vDATA.m_iSKILL > 0;
        if (isAttack)
            Attacks.Add(m_vMainChar.a_vAISkill!.GetBlend());
    }

    /// <summary>Adds an enemy who does nothing.</summary>
    public KQ_CharacterCtrl AddEnemy(Vector3 place)
    {
        var enemy = (KQ_CharacterCtrl)
            CreateUnit(
                KQ_CharacterDB.CreateDB(KQ_ClassType.saber),
                vSpawn: null,
                KQ_UnitType.Char,
                vBasePOS: place,
                vPOS: place,
                vROT: default,
                bDoSpawnANI: false,
                iInstID: 0
            )!;
        enemy.a_eRelationType = KQ_RelationType.enemy;
        enemy.m_lUnitID = enemy.a_iID;
        RegCHAR(enemy, lHostID: 0, bMercenarySkill: false);
        return enemy;
    }

    protected override void OnFirstFrame()
    {
        base.OnFirstFrame();
        InitMainChar(vPOS: default, vROT: default);
        a_bOBJReady = true;
    }
}
