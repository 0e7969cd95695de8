using System.Text;
using System.Xml;
using static Orvane.Testing.TestModels;

namespace Orvane.Engine.Tests;

/// <summary>
/// Tests the animator with the animation graph that all units share (content/animators/unit.xml), and controls it like
/// the units do. Each clip moves the figure's arm along the x axis, so the position of the arm shows which clip plays.
/// </summary>
public sealed class AnimatorTests : IDisposable
{
    private const float ArmInAttack1 = 10;
    private const float ArmInAttack2 = 20;
    private const float ArmWhenDead = -4;

    /// <summary>Duration of the clip "die".</summary>
    private const float DeathSeconds = 0.5f;

    /// <summary>Time in which the animation graph fades from another state to an attack.</summary>
    private const float SecondsOfFadeToAttack = 0.06f;

    private readonly TestClient game = new();
    private readonly SceneObject figure;
    private readonly Animator animator;
    private readonly Unit unit;

    public AnimatorTests()
    {
        (float Time, string Call)[] eventsOfMove = [(0, "Record('left foot')"), (0.25f, "Record('right foot')")];
        (float Time, string Call)[] eventsOfAttack =
        [
            (0.2f, "Record(7)"),
            (0.3f, "Record(@spark)"),
            (0.4f, "MissingMethod()"),
            (0.5f, "RecordLater()"),
        ];
        Open(
            Figure(
                Slide("idle", seconds: 1, from: 0, to: 0),
                Slide("move", seconds: 0.5f, from: 1, to: 1, eventsOfMove),
                Slide("attack", seconds: 0.5f, ArmInAttack1, ArmInAttack1, eventsOfAttack),
                Slide("attack_2", seconds: 0.5f, ArmInAttack2, ArmInAttack2),
                Slide("hit", seconds: 0.25f, from: 30, to: 30),
                Slide("die", DeathSeconds, from: 0, to: ArmWhenDead)
            )
        );
        game.AddLayouts(("spark", "<object/>"));
        figure = game.CreateFromLayout("<model src='figure' graph='unit'/>");
        animator = figure.Get<Animator>()!;
        unit = figure.Add<Unit>();
    }

    /// <summary>States of the animation graph. The numbers are their tags.</summary>
    public enum State
    {
        Idle = 0,
        Move = 1,
        Dodge = 10,
        Spawn = 100,
        StandInMenu = 110,
        SitInMenu = 120,
        WalkFromSeat = 130,
        WalkToSeat = 140,
        ActInMenuWhileSitting = 160,
        Attack = 200,
        Skill = 220,
        Hit = 300,
        PowerHit = 305,
        DownPowerHit = 306,
        Die = 400,
        Fall = 405,
        Dead = 410,
        Cancel = 500,
    }

    private float Arm => figure.FindDescendant("arm")!.LocalPosition.X;

    /// <summary>The current state. During a fade, this is the state that fades out.</summary>
    private State CurrentState => StateOf(animator.CurrentTag);

    /// <summary>During a fade, the state that fades in. Otherwise null.</summary>
    private State? NextState => animator.NextTag == 0 ? null : StateOf(animator.NextTag);

    public void Dispose() => game.Dispose();

    [Theory]
    // After most actions, a unit is idle again.
    [InlineData(State.Dodge, State.Idle)]
    [InlineData(State.Spawn, State.Idle)]
    [InlineData(State.Skill, State.Idle)]
    [InlineData(State.DownPowerHit, State.Idle)]
    [InlineData(State.Cancel, State.Idle)]
    // In menus, heroes sit until the player selects them.
    [InlineData(State.WalkFromSeat, State.StandInMenu)]
    [InlineData(State.WalkToSeat, State.SitInMenu)]
    [InlineData(State.ActInMenuWhileSitting, State.SitInMenu)]
    // A unit that dies, for example by a fall, stays dead.
    [InlineData(State.Die, State.Dead)]
    [InlineData(State.Fall, State.Dead)]
    public void A_requested_state_begins_in_the_same_frame_and_the_next_one_follows_by_itself(
        State requested,
        State next
    )
    {
        // Every unit is idle at first. The test is only about the states after that.
        game.Step();
        unit.States.Clear();

        Request(requested);
        game.Step();
        Assert.Equal([requested], unit.States);

        // The animation of the requested state ends.
        game.Wait(2);
        Assert.Equal([requested, next], unit.States);
    }

    [Fact]
    public void During_a_fade_the_pose_is_between_those_of_both_states()
    {
        // At first, the unit is idle, and its arm is at 0.
        game.Step();

        // In the middle of the fade, the arm is half way to its position in an attack.
        Request(State.Attack);
        game.Step(frames: 1, secondsPerFrame: SecondsOfFadeToAttack / 2);
        Assert.Equal(State.Idle, CurrentState);
        Assert.Equal(State.Attack, NextState);
        Assert.Equal(ArmInAttack1 / 2, Arm, 0.01f);

        // Now the fade is over.
        game.Step(frames: 1, secondsPerFrame: SecondsOfFadeToAttack);
        Assert.Equal(State.Attack, CurrentState);
        Assert.Null(NextState);
        Assert.Equal(ArmInAttack1, Arm);
    }

    [Fact]
    public void A_state_that_interrupts_a_fade_begins_at_the_current_pose()
    {
        game.Step();

        // The unit begins to attack. In the middle of the fade, the arm is half way.
        Request(State.Attack);
        game.Step(frames: 1, secondsPerFrame: SecondsOfFadeToAttack / 2);

        // Now the unit is hit. A moment later, the arm is still where it was.
        Request(State.Hit);
        game.Step(frames: 1, secondsPerFrame: 0.001f);
        Assert.Equal(ArmInAttack1 / 2, Arm, 0.1f);

        // The attack never began completely, so the fade is from "idle" to "hit".
        Assert.Equal(State.Idle, CurrentState);
        Assert.Equal(State.Hit, NextState);
    }

    [Theory]
    // There is a clip "attack_2", but no "attack_5".
    [InlineData(2, ArmInAttack2)]
    [InlineData(5, ArmInAttack1)]
    public void An_attack_plays_the_requested_variant_of_its_clip_or_else_the_first_one(int variant, float expectedArm)
    {
        // This parameter requests the variant of the next clip.
        SetParameter("m_fBlend", variant);
        Request(State.Attack);
        game.Step();

        Assert.Equal(expectedArm, Arm);
    }

    [Fact]
    public void Each_event_of_a_clip_fires_once_and_in_order_even_if_one_frame_skips_all_of_them()
    {
        Request(State.Attack);

        // The attack takes only half a second, so this frame skips it.
        game.Step(frames: 1, secondsPerFrame: 2);
        game.Wait(1);

        // Three events of the attack write these notes. A fourth one calls a method that does not exist, which does
        // nothing.
        Assert.Equal(["number 7", "template spark", "coroutine"], unit.Notes);
    }

    [Fact]
    public void A_looping_clip_fires_its_events_in_every_loop()
    {
        // Let the unit walk.
        SetParameter("m_iMoveState", 1);

        // The clip takes half a second and has an event for each foot. After 1.1 seconds, its third loop has begun.
        game.Step(frames: 11, secondsPerFrame: 0.1f);

        Assert.Equal(["left foot", "right foot", "left foot", "right foot", "left foot"], unit.Notes);
    }

    /// <summary>For example, an attack pauses for a moment when it hits, but it must not take longer.</summary>
    [Theory]
    // The game runs with 100 or with 20 frames per second.
    [InlineData(0.01f)]
    [InlineData(0.05f)]
    public void After_a_pause_an_animation_plays_faster_until_it_has_caught_up(float secondsPerFrame)
    {
        Request(State.Die);
        Play(0.1f);
        float armBeforePause = Arm;

        animator.PauseFor(0.05f);
        Play(0.05f);
        Assert.Equal(armBeforePause, Arm, 0.01f);

        // Including the pause, a quarter of a second has passed. The animation takes half a second. So without a pause,
        // the arm would be half way.
        Play(0.1f);
        Assert.Equal(ArmWhenDead / 2, Arm, 0.01f);

        void Play(float seconds) => game.Step((int)MathF.Round(seconds / secondsPerFrame), secondsPerFrame);
    }

    [Fact]
    public void A_second_pause_does_not_make_the_first_one_longer()
    {
        Request(State.Die);
        game.Step();
        float armBeforePause = Arm;

        animator.PauseFor(0.05f);
        animator.PauseFor(0.03f);
        game.Step(frames: 1, secondsPerFrame: 0.05f);
        Assert.Equal(armBeforePause, Arm, 0.01f);

        // The longer pause is over, so the arm moves again.
        game.Step(frames: 1, secondsPerFrame: 0.02f);
        Assert.NotEqual(armBeforePause, Arm, 0.01f);
    }

    [Fact]
    public void A_change_of_state_ends_a_pause()
    {
        Request(State.Die);
        game.Step();
        animator.PauseFor(1);

        Request(State.Idle);
        game.Step(frames: 1, secondsPerFrame: 0.1f);

        // The clip "idle" takes one second, so a tenth of it has been played. In a pause, this would still be 0.
        Assert.Equal(0.1f, animator.Progress, 0.01f);
    }

    [Fact]
    public void A_unit_that_a_power_hit_keeps_on_the_ground_gets_up_only_when_it_is_released()
    {
        // The power hit throws the unit down, and this parameter keeps it there.
        SetParameter("m_bBlock", 1);
        Request(State.PowerHit);
        // Without the parameter, the unit would be idle again in this time.
        game.Wait(2);
        Assert.Equal(State.PowerHit, CurrentState);

        // Now the unit may get up.
        SetParameter("m_bBlock", 0);
        game.Step();
        Assert.Equal(State.Idle, CurrentState);
    }

    [Fact]
    public void A_dead_unit_keeps_its_pose_when_its_animator_is_disabled_and_enabled_again()
    {
        Request(State.Die);
        game.Wait(1);

        // If the animation began again, the unit would stand up for a moment.
        animator.Enabled = false;
        animator.Enabled = true;
        game.Step();

        Assert.Equal(State.Dead, CurrentState);
        Assert.Equal(ArmWhenDead, Arm);
    }

    /// <summary>A figure that is shown again may be a new unit.</summary>
    [Fact]
    public void A_dead_unit_is_idle_when_its_figure_is_shown_again()
    {
        Request(State.Die);
        game.Wait(1);

        figure.SetActive(false);
        figure.SetActive(true);
        game.Step();

        Assert.Equal(State.Idle, CurrentState);
        // The arm of an idle figure is at 0.
        Assert.Equal(0, Arm);
    }

    [Fact]
    public void A_clip_player_stops_at_the_last_pose_of_its_clip()
    {
        var player = game.CreateFromLayout("<model src='figure' play='die' speed='2'/>").Get<ClipPlayer>()!;
        var arm = player.Owner.FindDescendant("arm")!;
        // At double speed, the clip takes half its normal time.
        const float ClipSeconds = DeathSeconds / 2;

        game.Step(frames: 1, secondsPerFrame: ClipSeconds / 2);
        Assert.True(player.IsPlaying);
        Assert.Equal(ArmWhenDead / 2, arm.LocalPosition.X);

        game.Step(frames: 1, secondsPerFrame: ClipSeconds);
        Assert.False(player.IsPlaying);
        Assert.Equal(ArmWhenDead, arm.LocalPosition.X);
    }

    [Fact]
    public void A_clip_player_cannot_play_a_clip_that_its_model_does_not_have()
    {
        var player = game.CreateFromLayout("<model src='figure' play='die'/>").Get<ClipPlayer>()!;

        Assert.False(player.Play("missing"));
    }

    [Fact]
    public void A_curve_is_a_straight_line_if_the_slopes_of_its_keys_fit()
    {
        // Each key is "time value slopeBefore slopeAfter".
        // The curve goes from 0 to 8 within 4 seconds, with a slope of 2 at both ends.
        var curve = Curve.Parse("0 0 0 2; 4 8 2 0");

        Assert.Equal(2, curve.Evaluate(1), 1e-5f);
        Assert.Equal(4, curve.Evaluate(2), 1e-5f);
        Assert.Equal(6, curve.Evaluate(3), 1e-5f);
    }

    [Fact]
    public void A_curve_changes_slowly_near_keys_without_a_slope()
    {
        // The curve goes from 0 to 1 within a second, with a slope of 0 at both ends. The slopes outside have no
        // effect.
        var curve = Curve.Parse("0 0 1 0; 1 1 0 1");

        Assert.InRange(curve.Evaluate(0.1f), 0, 0.05f);
        Assert.InRange(curve.Evaluate(0.9f), 0.95f, 1);

        // Between the keys, the curve has the shape that is known as "smoothstep".
        Assert.Equal(Smoothstep(0.25f), curve.Evaluate(0.25f), 1e-5f);
        Assert.Equal(Smoothstep(0.5f), curve.Evaluate(0.5f), 1e-5f);

        static float Smoothstep(float time) => time * time * (3 - 2 * time);
    }

    [Fact]
    public void A_curve_is_constant_before_its_first_and_after_its_last_key()
    {
        // The curve goes from 0.3 to -0.3 within a second.
        var curve = Curve.Parse("0 0.3 1 0; 1 -0.3 0 1");

        Assert.Equal(0.3f, curve.Evaluate(-1));
        Assert.Equal(-0.3f, curve.Evaluate(2));
    }

    [Theory]
    // A way leads from one state to another, when a parameter has a certain value.
    [InlineData("<way to='b'/>", "no state \"b\"")]
    [InlineData("<way to='a' when='x=1'/>", "no parameter \"x\"")]
    [InlineData("<state name='b' lop='true'/>", "no \"lop\"")]
    [InlineData("<state name='a'/>", "two states")]
    public void A_mistake_in_an_animation_graph_is_reported_with_its_line(string mistake, string expectedMessage)
    {
        string graph = $"""
            <graph>
            <state name='a'/>
            {mistake}
            </graph>
            """;

        var error = Assert.Throws<XmlException>(() => AnimatorGraph.FromXml(Encoding.UTF8.GetBytes(graph)));

        // The mistake is in the third line of the graph.
        Assert.Equal(3, error.LineNumber);
        Assert.Contains(expectedMessage, error.Message);
    }

    private static State StateOf(int tag) =>
        Enum.GetValues<State>().Single(state => NameHash.Of($"{(int)state}") == tag);

    private void Request(State state) => SetParameter("m_iAnimState", (int)state);

    private void SetParameter(string name, float value) => animator.SetFloat(NameHash.Of(name), value);

    /// <summary>Records the states of its figure, and what the events of the clips call.</summary>
    private sealed class Unit : Component
    {
        public List<State> States { get; } = [];

        public List<string> Notes { get; } = [];

        protected override void OnLateFrame()
        {
            var animator = Owner.Get<Animator>()!;
            var state = StateOf(animator.IsFading ? animator.NextTag : animator.CurrentTag);
            if (States.Count > 0 && States[^1] == state)
                return;

            States.Add(state);

            // The request has been fulfilled. The units of the game take it back in the same way.
            animator.SetInt(NameHash.Of("m_iAnimState"), -1);
        }

        private void Record(string text) => Notes.Add(text);

        private void Record(int number) => Notes.Add($"number {number}");

        private void Record(SceneObject template) => Notes.Add($"template {template.Name}");

        private IEnumerator RecordLater()
        {
            yield return null;
            Notes.Add("coroutine");
        }
    }
}
