namespace Orvane.Game.Tests;

public sealed class GameComponentTests : IDisposable
{
    private readonly GameClient game = new();

    public void Dispose() => game.Dispose();

    [Theory]
    [InlineData("true", "#own.Destroy()", true)]
    [InlineData("false", "#own.Destroy()", false)]
    [InlineData("true", "#own.Disable()", false)]
    [InlineData("true", "#other.Destroy()", false)]
    public void Only_effects_that_destroy_themselves_are_spawned(string autoStart, string call, bool spawns)
    {
        var effect = new SceneObject("unit").Add<KQ_CompBase>().InvokeFX(Effect(autoStart, call));
        Assert.Equal(spawns, effect.Exists());

        game.Wait(1.1f);
        Assert.False(effect.OrNull() is { ActiveInTree: true });
    }

    [Theory]
    [InlineData("", 5)]
    [InlineData("<KQ_DockingCtrl />", 9)]
    public void Only_a_docked_effect_follows_the_unit_that_spawned_it(string docking, float x)
    {
        var unit = new SceneObject("unit") { Position = new Vector3(5, 0, 0) };
        var effect = unit.Add<KQ_CompBase>().InvokeFX(Effect("true", "#own.Destroy()", docking))!;
        unit.Position = new Vector3(9, 0, 0);

        Assert.Equal(new Vector3(x, 1, 0), effect.Position);
    }

    [Fact]
    public void An_effect_that_was_spawned_at_scale_zero_is_seen_the_next_time()
    {
        var template = Effect("true", "#own.Destroy()", "<ParticleEmitter />");
        var unit = new SceneObject("unit") { LocalScale = Vector3.Zero }.Add<KQ_CompBase>();
        unit.InvokeFX(template);
        game.Wait(1.1f);

        unit.Owner.LocalScale = Vector3.One;
        Assert.Equal(1, unit.InvokeFX(template)!.Find<ParticleEmitter>()!.SizeMultiplier);
    }

    [Fact]
    public void Restoring_materials_returns_to_the_last_replaced_material()
    {
        Material own = new() { Name = "own" },
            hit = new() { Name = "hit" },
            ghost = new() { Name = "ghost" };
        var holder = new SceneObject("unit").Add<KQ_GameObjCtrl>();
        var renderer = new SceneObject("body", holder.Owner).Add(new MeshRenderer { Materials = [own] });
        renderer.Owner.Add(
            new KQ_MaterialCtrl { m_vPresets = [new() { m_vMaterials = [hit] }, new() { m_vMaterials = [ghost] }] }
        );
        var seen = new List<string>();
        Action[] steps =
        [
            () => holder.ChangeMaterials(0),
            holder.RestoreMaterials,
            () => holder.ReplaceMaterials(1),
            () => holder.ChangeMaterials(7),
            () => holder.ChangeMaterials(0),
            holder.RestoreMaterials,
        ];
        foreach (var step in steps)
        {
            step();
            seen.Add(renderer.Materials[0]!.Name);
        }

        Assert.Equal(["hit", "own", "ghost", "ghost", "hit", "ghost"], seen);
    }

    [Fact]
    public void A_sprite_sequence_repeats_its_last_sprite_and_prefers_localised_names()
    {
        var changer = game.Make(
                """
                <sprite id="picture" sprite="badge">
                  <KQ_ChangeSpriteCtrl m_vSprite="#picture" m_eType="AutoIndexing">
                    <m_vSpriteProperty>
                      <entry m_strSpriteName="a" m_strSpriteNameKEY="no_such_key" />
                      <entry />
                      <entry m_strSpriteName="c" m_strSpriteNameKEY="text_key_ui_ok" />
                    </m_vSpriteProperty>
                  </KQ_ChangeSpriteCtrl>
                </sprite>
                """
            )
            .Get<KQ_ChangeSpriteCtrl>()!;

        Assert.All(["a", "a", "OK", "OK"], name =>
        {
            changer.DoChangeSprite();
            Assert.Equal(name, changer.a_vSprite!.SpriteName);
        });
    }

    [Theory]
    [InlineData(1280, 720, 0, 0, 1, 1)]
    [InlineData(1024, 768, 0, 0.125f, 1, 0.75f)]
    [InlineData(2560, 720, 0.25f, 0, 0.5f, 1)]
    public void The_viewport_stays_centred_at_a_16_by_9_aspect_ratio(
        int width,
        int height,
        float x,
        float y,
        float across,
        float high
    )
    {
        var camera = new SceneObject("camera").Add<Camera>();
        camera.Owner.Add(
            new KQ_ViewportCtrl
            {
                m_vCamera = camera,
                m_bFitW = true,
                m_bFitH = true,
            }
        );
        Screen.Resize(width, height);
        game.Step();

        Assert.Equal(new Rect(x, y, across, high), camera.Viewport);
    }

    [Fact]
    public void A_touch_area_follows_a_widget_that_is_anchored_to_the_screen()
    {
        var root = game.Make(
            """
            <ui>
              <object id="area" position="100 0 0"><TouchArea /></object>
              <object>
                <ColliderAnchorCtrl id="frame" m_Collider="#area" />
                <AnchorCtrl m_UI="#frame" m_Left="40" m_Top="-20" />
              </object>
            </ui>
            """
        );
        game.Step(2);

        var area = root.Find<TouchArea>()!;
        Assert.Equal((new Vector2(1240, 700), new Vector2(-80, -10)), (area.Size, area.Offset));
    }

    [Fact]
    public void A_row_reports_selections_by_the_player_but_not_by_code()
    {
        var row = game.Make(
                """
                <ui><toggle id="pick" changed="#row.OnSelectRowData()"><RowData id="row" m_SelectCtrl="#pick" />
                </toggle>
                </ui>
                """
            )
            .Find<RowData>()!;
        var told = 0;
        row.AddSelectEvent(_ => told++);
        row.a_is_selected = true;
        game.Step();
        game.Tap("pick");

        Assert.Equal((1, false), (told, row.a_is_selected));
    }

    [Fact]
    public void Widgets_restore_their_default_colour_and_scale_and_change_sprites_after_a_delay()
    {
        var sprite = game.Make(
                """
                <sprite sprite="solid" colour="#FF0000"><WidgetDefaultData />
                <ChangeSprite m_strSprite="tooltip" m_fDelay="1" /></sprite>
                """
            )
            .Get<Sprite>()!;
        var (defaults, red) = (sprite.Owner.Get<WidgetDefaultData>()!, sprite.Colour);
        (sprite.Colour, sprite.Owner.LocalScale) = (Colour.White with { A = 0.5f }, Vector3.Zero);
        defaults.RestoreColor();
        Assert.Equal(red with { A = 0.5f }, sprite.Colour);
        defaults.Restore();
        Assert.Equal((red, Vector3.One), (sprite.Colour, sprite.Owner.LocalScale));

        game.Wait(0.9f);
        Assert.Equal("solid", sprite.SpriteName);
        game.Wait(0.2f);
        Assert.Equal("tooltip", sprite.SpriteName);
    }

    [Fact]
    public void Cutscene_components_control_the_result_window_only_in_a_stage()
    {
        var holder = new SceneObject("cutscene").Add<KQ_GameObjCtrl>();
        var window = new SceneObject("result").Add<ResultWindow>();
        holder.CloseResultUI();
        new SceneObject("stage").Add(new FinishedStage(window));
        holder.RemoveResultUI();
        holder.CloseResultUI();
        holder.DisableResultUI();

        Assert.Equal(["without cutscene", "with cutscene"], window.Resumed);
        Assert.False(window.Owner.Active);
    }

    private SceneObject Effect(string autoStart, string call, string more = "") =>
        game.AddLayouts(
                (
                    "effect",
                    $"""
                    <object position="0 1 0">
                      <KQ_GameObjCtrl id="own" />
                      <KQ_TimerCtrl m_bAutoStart="{autoStart}"><m_vTimer m_vDelegates="{call}" /></KQ_TimerCtrl>
                      {more}
                      <object><KQ_GameObjCtrl id="other" /></object>
                    </object>
                    """
                )
            )
            .Load<SceneObject>("effect")!;

    private sealed class FinishedStage : KQ_PlayUI
    {
        public FinishedStage(KQ_ResultCtrl window) => a_vResultUI = window;
    }

    private sealed class ResultWindow : KQ_ResultCtrl
    {
        public List<string> Resumed { get; } = [];

        public override void Resume() => Resumed.Add("with cutscene");

        public override void ResumeWithoutCutscene() => Resumed.Add("without cutscene");
    }
}
