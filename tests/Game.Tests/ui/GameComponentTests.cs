namespace Orvane.Game.Tests;

/// <summary>Tests components of layouts that belong to no feature: effects, materials, sprites and so on.</summary>
public sealed class GameComponentTests : IDisposable
{
    private const string DestroysItself = "#own.Destroy()";

    // Materials of the unit that some tests create.
    private const int Hit = 0;
    private const int Ghost = 1;

    private readonly GameClient game = new();

    public void Dispose() => game.Dispose();

    [Fact]
    public void A_unit_can_spawn_an_effect_that_destroys_itself()
    {
        var unit = new SceneObject("unit").Add<KQ_CompBase>();

        var effect = unit.InvokeFX(CreateEffect(DestroysItself));
        Assert.True(effect.Exists());

        // The timer of the effect runs for a second.
        game.Wait(1.1f);

        // The game may keep the effect to use it again, but it is not visible.
        Assert.False(effect.OrNull() is { ActiveInTree: true });
    }

    /// <summary>An effect must have a timer that starts by itself and destroys the whole effect.</summary>
    [Theory]
    [InlineData(DestroysItself, false)] // The timer does not start.
    [InlineData("#own.Disable()", true)] // The effect is hidden, but not destroyed.
    [InlineData("#other.Destroy()", true)] // Only a part of the effect is destroyed.
    public void An_effect_that_would_stay_forever_is_not_spawned(string atEndOfTimer, bool startsTimer)
    {
        var unit = new SceneObject("unit").Add<KQ_CompBase>();

        Assert.False(unit.InvokeFX(CreateEffect(atEndOfTimer, startsTimer)).Exists());
    }

    [Theory]
    [InlineData("", 5)]
    [InlineData("<KQ_DockingCtrl />", 9)]
    public void Only_a_docked_effect_follows_the_unit_that_spawned_it(string docking, float expectedX)
    {
        var unit = new SceneObject("unit") { Position = new Vector3(5, 0, 0) };
        var effect = unit.Add<KQ_CompBase>().InvokeFX(CreateEffect(DestroysItself, content: docking))!;

        // After the effect has appeared, the unit moves.
        unit.Position = new Vector3(9, 0, 0);

        // The effect is one metre above the unit.
        Assert.Equal(new Vector3(expectedX, 1, 0), effect.Position);
    }

    /// <summary>Effects are used again. One that was spawned by an invisible unit must not stay invisible.</summary>
    [Fact]
    public void An_effect_is_visible_even_if_the_unit_that_spawned_it_before_was_not()
    {
        var template = CreateEffect(DestroysItself, content: "<ParticleEmitter />");

        // The unit is invisible because its scale is zero. Its effect ends after a second.
        var unit = new SceneObject("unit") { LocalScale = Vector3.Zero }.Add<KQ_CompBase>();
        unit.InvokeFX(template);
        game.Wait(1.1f);

        unit.Owner.LocalScale = Vector3.One;

        Assert.Equal(1, unit.InvokeFX(template)!.Find<ParticleEmitter>()!.SizeMultiplier);
    }

    [Fact]
    public void A_changed_material_can_be_restored()
    {
        var body = CreateBodyWithMaterials(out var renderer);

        // The body looks as if it was hit.
        body.ChangeMaterials(Hit);
        Assert.Equal("hit", renderer.Materials[0]!.Name);

        body.RestoreMaterials();
        Assert.Equal("own", renderer.Materials[0]!.Name);
    }

    [Fact]
    public void A_replaced_material_is_the_one_that_is_restored_later()
    {
        var body = CreateBodyWithMaterials(out var renderer);

        // The body becomes a ghost. Then it is hit.
        body.ReplaceMaterials(Ghost);
        Assert.Equal("ghost", renderer.Materials[0]!.Name);

        body.ChangeMaterials(Hit);
        body.RestoreMaterials();
        Assert.Equal("ghost", renderer.Materials[0]!.Name);
    }

    [Fact]
    public void A_material_that_does_not_exist_changes_nothing()
    {
        var body = CreateBodyWithMaterials(out var renderer);

        const int Missing = 7;
        body.ChangeMaterials(Missing);

        Assert.Equal("own", renderer.Materials[0]!.Name);
    }

    [Fact]
    public void A_sequence_of_sprites_prefers_translated_names_and_stays_at_its_last_sprite()
    {
        var sequence = game.Make(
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

        Assert.Equal("a", NextSprite());

        // An empty entry keeps the sprite.
        Assert.Equal("a", NextSprite());

        // The name of the last entry comes from the texts.
        Assert.Equal("OK", NextSprite());
        Assert.Equal("OK", NextSprite());

        string? NextSprite()
        {
            sequence.DoChangeSprite();
            return sequence.a_vSprite!.SpriteName;
        }
    }

    [Theory]
    [InlineData(1280, 720, 1, 1)]
    [InlineData(1024, 768, 1, 0.75f)] // There are bars above and below.
    [InlineData(2560, 720, 0.5f, 1)] // There are bars on both sides.
    public void The_picture_keeps_the_ratio_16_to_9_in_the_middle_of_any_window(
        int windowWidth,
        int windowHeight,
        float width,
        float height
    )
    {
        var camera = new SceneObject("camera").Add<Camera>();

        // The script fits the picture into the width and the height of the window.
        camera.Owner.Add(
            new KQ_ViewportCtrl
            {
                m_vCamera = camera,
                m_bFitW = true,
                m_bFitH = true,
            }
        );

        Screen.Resize(windowWidth, windowHeight);
        game.Step();

        // The picture is measured as a part of the window.
        float left = (1 - width) / 2;
        float bottom = (1 - height) / 2;
        Assert.Equal(new Rect(left, bottom, width, height), camera.Viewport);
    }

    [Fact]
    public void A_touch_area_can_follow_the_edges_of_the_screen()
    {
        // The area begins 40 from the left and ends 20 from the top of a screen with 1280 x 720.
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
        Assert.Equal(new Vector2(1280 - 40, 720 - 20), area.Size);

        // The centre of the area is 20 to the right of the centre of the screen, and 10 below it. The offset is
        // measured from the object of the area, which is 100 to the right.
        Assert.Equal(new Vector2(20 - 100, -10), area.Offset);
    }

    [Fact]
    public void A_row_reports_only_selections_by_the_player()
    {
        var row = game.Make(
                """
                <ui><toggle id="pick" changed="#row.OnSelectRowData()"><RowData id="row" m_SelectCtrl="#pick" />
                </toggle>
                </ui>
                """
            )
            .Find<RowData>()!;
        int reportCount = 0;
        row.AddSelectEvent(_ => reportCount++);

        // The game selects the row, which is not reported.
        row.a_is_selected = true;
        game.Step();
        Assert.Equal(0, reportCount);

        // The player taps the selected row, which deselects it.
        game.Tap("pick");
        Assert.Equal(1, reportCount);
        Assert.False(row.a_is_selected);
    }

    [Fact]
    public void A_widget_can_get_its_first_colour_and_scale_back()
    {
        var sprite = game.Make("""<sprite sprite="solid" colour="#FF0000"><WidgetDefaultData /></sprite>""")
            .Get<Sprite>()!;
        var defaults = sprite.Owner.Get<WidgetDefaultData>()!;
        var red = sprite.Colour;

        sprite.Colour = Colour.White with { A = 0.5f };
        sprite.Owner.LocalScale = Vector3.Zero;

        // This keeps the transparency.
        defaults.RestoreColor();
        Assert.Equal(red with { A = 0.5f }, sprite.Colour);

        defaults.Restore();
        Assert.Equal(red, sprite.Colour);
        Assert.Equal(Vector3.One, sprite.Owner.LocalScale);
    }

    [Fact]
    public void A_widget_can_change_its_sprite_after_a_delay()
    {
        var sprite = game.Make(
                """<sprite sprite="solid"><ChangeSprite m_strSprite="tooltip" m_fDelay="1" /></sprite>"""
            )
            .Get<Sprite>()!;

        game.Wait(0.9f);
        Assert.Equal("solid", sprite.SpriteName);
        game.Wait(0.2f);
        Assert.Equal("tooltip", sprite.SpriteName);
    }

    [Fact]
    public void A_cutscene_controls_the_result_window_of_a_stage()
    {
        var cutscene = new SceneObject("cutscene").Add<KQ_GameObjCtrl>();
        var resultWindow = new SceneObject("result").Add<ResultWindow>();
        new SceneObject("stage").Add(new FinishedStage(resultWindow));

        // The cutscene can tell the window to continue without it, to continue with it, or to disappear.
        cutscene.RemoveResultUI();
        Assert.Equal(["without cutscene"], resultWindow.Resumed);

        cutscene.CloseResultUI();
        Assert.Equal(["without cutscene", "with cutscene"], resultWindow.Resumed);

        cutscene.DisableResultUI();
        Assert.False(resultWindow.Owner.Active);
    }

    [Fact]
    public void Outside_of_a_stage_a_cutscene_controls_no_result_window()
    {
        var cutscene = new SceneObject("cutscene").Add<KQ_GameObjCtrl>();

        // There is such a window, but it belongs to no stage.
        var resultWindow = new SceneObject("result").Add<ResultWindow>();

        // In a stage, this would tell the window to continue, which notes that in its list.
        cutscene.CloseResultUI();

        Assert.Empty(resultWindow.Resumed);
    }

    /// <summary>Creates a unit that can look as if it was hit, or like a ghost.</summary>
    private static KQ_GameObjCtrl CreateBodyWithMaterials(out MeshRenderer renderer)
    {
        var unit = new SceneObject("unit").Add<KQ_GameObjCtrl>();
        renderer = new SceneObject("body", unit.Owner).Add(
            new MeshRenderer { Materials = [new Material { Name = "own" }] }
        );
        var hit = new KQ_MaterialSet { m_vMaterials = [new Material { Name = "hit" }] };
        var ghost = new KQ_MaterialSet { m_vMaterials = [new Material { Name = "ghost" }] };
        renderer.Owner.Add(new KQ_MaterialCtrl { m_vPresets = [hit, ghost] });
        return unit;
    }

    /// <summary>Creates an effect with a timer of one second.</summary>
    /// <param name="atEndOfTimer">The method that the timer calls.</param>
    private SceneObject CreateEffect(string atEndOfTimer, bool startsTimer = true, string content = "") =>
        game.AddLayouts(
                (
                    "effect",
                    $"""
                    <object position="0 1 0">
                      <KQ_GameObjCtrl id="own" />
                      <KQ_TimerCtrl m_bAutoStart="{(
                        startsTimer ? "true" : "false"
                    )}"><m_vTimer m_vDelegates="{atEndOfTimer}" /></KQ_TimerCtrl>
                      {content}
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
