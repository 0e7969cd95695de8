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
        Assert.True(IsVisible(effect));

        // The timer of the effect runs for a second.
        game.Wait(1.1f);
        Assert.False(IsVisible(effect));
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
    [InlineData("", 5)] // The effect stays where it has appeared.
    [InlineData("<KQ_DockingCtrl />", 9)] // The effect has moved with the unit.
    public void Only_a_docked_effect_follows_the_unit_that_spawned_it(string docking, float expectedX)
    {
        var unit = new SceneObject("unit") { Position = new Vector3(5, 0, 0) };
        var effect = unit.Add<KQ_CompBase>().InvokeFX(CreateEffect(DestroysItself, content: docking))!;

        // After the effect has appeared, the unit moves.
        unit.Position = new Vector3(9, 0, 0);

        // The layout of the effect places it one metre above the unit.
        Assert.Equal(new Vector3(expectedX, 1, 0), effect.Position);
    }

    /// <summary>
    /// When an effect has ended, the game uses its object again. If a unit is invisible, so are its effects, but the
    /// next effect must not keep that.
    /// </summary>
    [Fact]
    public void An_effect_is_visible_even_if_the_unit_that_spawned_it_before_was_not()
    {
        var unit = new SceneObject("unit").Add<KQ_CompBase>();
        var template = CreateEffect(DestroysItself, content: "<ParticleEmitter />");

        // The unit has the size 0, so it is invisible. It spawns an effect that ends after a second.
        unit.Owner.LocalScale = Vector3.Zero;
        unit.InvokeFX(template);
        game.Wait(1.1f);

        // The unit is visible now, and spawns the effect again.
        unit.Owner.LocalScale = Vector3.One;
        var effect = unit.InvokeFX(template)!;

        // The particles have their full size.
        Assert.Equal(1, effect.Find<ParticleEmitter>()!.SizeMultiplier);
    }

    /// <summary>At first, a body has a material with the name "own".</summary>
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

    /// <summary>Materials are replaced for good, but changed only until they are restored.</summary>
    [Fact]
    public void A_replaced_material_is_the_one_that_is_restored_later()
    {
        var body = CreateBodyWithMaterials(out var renderer);

        // The body becomes a ghost for good.
        body.ReplaceMaterials(Ghost);
        Assert.Equal("ghost", renderer.Materials[0]!.Name);

        // For a moment, it looks as if it was hit.
        body.ChangeMaterials(Hit);
        body.RestoreMaterials();
        Assert.Equal("ghost", renderer.Materials[0]!.Name);
    }

    [Fact]
    public void A_material_that_does_not_exist_changes_nothing()
    {
        const int missingMaterial = 7;
        var body = CreateBodyWithMaterials(out var renderer);

        body.ChangeMaterials(missingMaterial);

        // The body still has its own material.
        Assert.Equal("own", renderer.Materials[0]!.Name);
    }

    [Fact]
    public void A_sequence_of_sprites_stays_at_its_last_sprite()
    {
        var sequence = CreateSequence("<entry m_strSpriteName='first' /> <entry m_strSpriteName='last' />");

        Assert.Equal("first", ShowNextSprite(sequence));
        Assert.Equal("last", ShowNextSprite(sequence));
        Assert.Equal("last", ShowNextSprite(sequence));
    }

    [Fact]
    public void An_empty_entry_in_a_sequence_of_sprites_keeps_the_previous_sprite()
    {
        var sequence = CreateSequence("<entry m_strSpriteName='first' /> <entry />");

        Assert.Equal("first", ShowNextSprite(sequence));
        Assert.Equal("first", ShowNextSprite(sequence));
    }

    /// <summary>Some pictures contain writing, so a language can have its own picture.</summary>
    [Theory]
    [InlineData("text_key_ui_ok", "OK")] // The text of this key is "OK", so the sprite "OK" is shown.
    [InlineData("no_such_key", "usual")] // There is no such text, so the usual sprite is shown.
    public void The_name_of_a_sprite_can_come_from_the_texts_of_the_language(string textKey, string expectedSprite)
    {
        var sequence = CreateSequence($"<entry m_strSpriteName='usual' m_strSpriteNameKEY='{textKey}' />");

        Assert.Equal(expectedSprite, ShowNextSprite(sequence));
    }

    [Theory]
    [InlineData(1280, 720, 1, 1)]
    [InlineData(1024, 768, 1, 0.75f)] // There are bars above and below.
    [InlineData(2560, 720, 0.5f, 1)] // There are bars on both sides.
    public void The_picture_keeps_the_ratio_16_to_9_in_the_middle_of_any_window(
        int windowWidth,
        int windowHeight,
        float usedPartOfWidth,
        float usedPartOfHeight
    )
    {
        var camera = AddCameraThatFitsIntoWindow();

        Screen.Resize(windowWidth, windowHeight);
        game.Step();

        // The bars on opposite sides have the same size.
        float left = (1 - usedPartOfWidth) / 2;
        float bottom = (1 - usedPartOfHeight) / 2;
        Assert.Equal(new Rect(left, bottom, usedPartOfWidth, usedPartOfHeight), camera.Viewport);
    }

    [Fact]
    public void A_touch_area_can_follow_the_edges_of_the_screen()
    {
        // The area must begin 40 from the left edge of the screen, and end 20 below the top edge. It makes no
        // difference that its object is not in the centre of the screen.
        var root = game.CreateFromLayout(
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

        // The screen is 1280 wide and 720 high, and its centre is (0, 0).
        var area = root.Find<TouchArea>()!;
        var areaOnScreen = area.Bounds.Moved(area.Owner.Position.AsVector2());
        Assert.Equal(new Vector2(-640 + 40, -360), areaOnScreen.Min);
        Assert.Equal(new Vector2(640, 360 - 20), areaOnScreen.Max);
    }

    [Fact]
    public void A_row_reports_only_when_the_player_selects_or_deselects_it_and_not_when_the_game_does()
    {
        var row = game.CreateFromLayout(
                """
                <ui><toggle id="pick" changed="#row.OnSelectRowData()"><RowData id="row" m_SelectCtrl="#pick" />
                </toggle>
                </ui>
                """
            )
            .Find<RowData>()!;
        int reportCount = 0;
        row.AddSelectEvent(_ => reportCount++);

        // The game selects the row.
        row.a_is_selected = true;
        game.Step();
        Assert.Equal(0, reportCount);

        // The player taps the selected row, which deselects it.
        game.Tap("pick");
        Assert.Equal(1, reportCount);
        Assert.False(row.a_is_selected);
    }

    /// <summary>A component remembers how the widget looked at first, so that an animation can be undone.</summary>
    [Fact]
    public void A_widget_can_get_its_first_colour_and_scale_back()
    {
        var sprite = CreateSpriteWithDefaults(out var defaults);
        var firstColour = sprite.Colour;

        sprite.Colour = Colour.White with { A = 0.5f };
        sprite.Owner.LocalScale = Vector3.Zero;
        defaults.Restore();

        Assert.Equal(firstColour, sprite.Colour);
        Assert.Equal(Vector3.One, sprite.Owner.LocalScale);
    }

    /// <summary>A component remembers the first colour. A widget that is fading out can get it back, too.</summary>
    [Fact]
    public void A_widget_can_get_its_first_colour_back_and_stay_transparent()
    {
        var sprite = CreateSpriteWithDefaults(out var defaults);
        var firstColour = sprite.Colour;

        sprite.Colour = Colour.White with { A = 0.5f };
        defaults.RestoreColor();

        Assert.Equal(firstColour with { A = 0.5f }, sprite.Colour);
    }

    [Fact]
    public void A_widget_can_change_its_sprite_after_a_delay()
    {
        var sprite = game.CreateFromLayout(
                """<sprite sprite="solid"><ChangeSprite m_strSprite="tooltip" m_fDelay="1" /></sprite>"""
            )
            .Get<Sprite>()!;

        game.Wait(0.9f);
        Assert.Equal("solid", sprite.SpriteName);
        game.Wait(0.2f);
        Assert.Equal("tooltip", sprite.SpriteName);
    }

    [Fact]
    public void A_cutscene_can_close_or_hide_the_result_window_of_a_stage()
    {
        var cutscene = new SceneObject("cutscene").Add<KQ_GameObjCtrl>();
        var resultWindow = new SceneObject("result").Add<ResultWindow>();
        new SceneObject("stage").Add(new FinishedStage(resultWindow));

        cutscene.CloseResultUI();
        Assert.Equal(["close"], resultWindow.Calls);

        // Usually, another cutscene follows when the window closes. This method skips it.
        cutscene.RemoveResultUI();
        Assert.Equal(["close", "close without cutscene"], resultWindow.Calls);

        // This only hides the window.
        cutscene.DisableResultUI();
        Assert.False(resultWindow.Owner.Active);
    }

    [Fact]
    public void A_cutscene_does_not_close_a_result_window_that_belongs_to_no_stage()
    {
        var cutscene = new SceneObject("cutscene").Add<KQ_GameObjCtrl>();

        // There is no stage here, only a window.
        var resultWindow = new SceneObject("result").Add<ResultWindow>();

        cutscene.CloseResultUI();

        Assert.Empty(resultWindow.Calls);
    }

    private static Camera AddCameraThatFitsIntoWindow()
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
        return camera;
    }

    /// <summary>The game may keep the object of a destroyed effect to use it again, but hides it.</summary>
    private static bool IsVisible(SceneObject? effect) => effect.OrNull() is { ActiveInTree: true };

    /// <summary>Shows the next sprite of the sequence, and returns its name.</summary>
    private static string? ShowNextSprite(KQ_ChangeSpriteCtrl sequence)
    {
        sequence.DoChangeSprite();
        return sequence.a_vSprite!.SpriteName;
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

    /// <summary>Creates a sprite that changes its picture in the order of these entries.</summary>
    private KQ_ChangeSpriteCtrl CreateSequence(string entries) =>
        game.CreateFromLayout(
                $"""
                <sprite id="picture" sprite="badge">
                  <KQ_ChangeSpriteCtrl m_vSprite="#picture" m_eType="AutoIndexing">
                    <m_vSpriteProperty>{entries}</m_vSpriteProperty>
                  </KQ_ChangeSpriteCtrl>
                </sprite>
                """
            )
            .Get<KQ_ChangeSpriteCtrl>()!;

    /// <summary>Creates a red sprite that remembers its first colour and scale.</summary>
    private Sprite CreateSpriteWithDefaults(out WidgetDefaultData defaults)
    {
        var sprite = game.CreateFromLayout(
            """<sprite sprite="solid" colour="#FF0000"><WidgetDefaultData /></sprite>"""
        );
        defaults = sprite.Get<WidgetDefaultData>()!;
        return sprite.Get<Sprite>()!;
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
        public List<string> Calls { get; } = [];

        public override void Resume() => Calls.Add("close");

        public override void ResumeWithoutCutscene() => Calls.Add("close without cutscene");
    }
}
