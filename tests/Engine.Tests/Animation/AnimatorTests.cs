using System.Collections;
using System.Text;
using System.Xml;
using static Orvane.Testing.TestModels;

namespace Orvane.Engine.Tests;

/// <summary>
/// Tests the animator with the animation graph that all units share, and controls it like the units do.
/// </summary>
public sealed class AnimatorTests : IDisposable
{
    private static readonly int[] States =
    [
        0,
        1,
        2,
        10,
        50,
        100,
        110,
        120,
        130,
        140,
        150,
        160,
        200,
        210,
        220,
        300,
        301,
        305,
        306,
        310,
        400,
        405,
        410,
        500,
    ];

    private readonly TestClient game = new();
    private readonly SceneObject figure;
    private readonly Animator animator;
    private readonly Unit unit;

    public AnimatorTests()
    {
        Open(
            Figure(
                Slide("idle", 1, 0, 0),
                Slide("move", 0.5f, 1, 1, (0, "Note('left')"), (0.25f, "Note('right')")),
                Slide(
                    "attack",
                    0.5f,
                    10,
                    10,
                    (0.2f, "Note(7)"),
                    (0.3f, "Note(@spark)"),
                    (0.4f, "Nobody()"),
                    (0.5f, "Later()")
                ),
                Slide("attack_2", 0.5f, 20, 20),
                Slide("hit", 0.25f, 30, 30),
                Slide("die", 0.5f, 0, -4)
            )
        );
        game.AddLayouts(("spark", "<object/>"));
        figure = game.Make("<model src='figure' graph='unit'/>");
        animator = figure.Get<Animator>()!;
        unit = figure.Add<Unit>();
    }

    private float Arm => figure.FindDescendant("arm")!.LocalPosition.X;

    public void Dispose() => game.Dispose();

    [Theory]
    [InlineData(10, "10 0")]
    [InlineData(100, "100 0")]
    [InlineData(130, "130 110")]
    [InlineData(140, "140 120")]
    [InlineData(160, "160 120")]
    [InlineData(220, "220 0")]
    [InlineData(306, "306 0")]
    [InlineData(400, "400 410")]
    [InlineData(405, "405 410")]
    [InlineData(500, "500 0")]
    public void A_requested_state_starts_in_the_same_frame_and_continues_by_itself(int state, string seen)
    {
        game.Step();
        unit.Seen.Clear();
        Set("m_iAnimState", state);
        game.Step();
        Assert.Equal([state], unit.Seen);
        game.Wait(2);
        Assert.Equal(seen, string.Join(' ', unit.Seen));
    }

    [Fact]
    public void A_fade_reports_both_states_and_blends_their_poses()
    {
        game.Step();
        Set("m_iAnimState", 200);
        game.Step(1, 0.03f);
        Assert.Equal((Tag(0), Tag(200)), (animator.CurrentTag, animator.NextTag));
        Assert.Equal(5, Arm, 0.01f);

        game.Step(1, 0.04f);
        Assert.Equal((Tag(200), 0, 10f), (animator.CurrentTag, animator.NextTag, Arm));
    }

    [Fact]
    public void An_interrupted_fade_continues_from_its_current_pose_without_the_abandoned_state()
    {
        game.Step();
        Set("m_iAnimState", 200);
        game.Step(1, 0.03f);
        Set("m_iAnimState", 300);
        game.Step(1, 0.001f);
        Assert.Equal((Tag(0), Tag(300)), (animator.CurrentTag, animator.NextTag));
        Assert.Equal(5, Arm, 0.1f);
    }

    [Theory]
    [InlineData(2, 20)]
    [InlineData(5, 10)]
    public void The_blend_value_selects_the_clip_and_the_first_pose_appears_without_a_fade(int blend, float arm)
    {
        Set("m_fBlend", blend);
        Set("m_iAnimState", 200);
        game.Step();
        Assert.Equal(arm, Arm);
    }

    [Fact]
    public void Animation_events_fire_once_in_order_even_if_one_frame_skips_past_them()
    {
        Set("m_iAnimState", 200);
        game.Step(1, 2);
        game.Wait(1);
        Assert.Equal(["number 7", "template spark", "routine"], unit.Notes);
    }

    [Fact]
    public void A_looping_clip_fires_its_events_in_every_loop()
    {
        Set("m_iMoveState", 1);
        game.Step(11, 0.1f);
        Assert.Equal(["left", "right", "left", "right", "left"], unit.Notes);
    }

    [Theory]
    [InlineData(0.01f)]
    [InlineData(0.05f)]
    public void A_held_animation_stops_and_catches_up_before_it_ends(float frame)
    {
        Set("m_iAnimState", 400);
        game.Step(10, 0.01f);
        animator.PauseFor(0.05f);
        animator.PauseFor(0.03f);
        game.Step((int)MathF.Round(0.05f / frame), frame);
        Assert.Equal(-0.8f, Arm, 0.01f);
        game.Step((int)MathF.Round(0.1f / frame), frame);
        Assert.Equal(-2, Arm, 0.01f);

        animator.PauseFor(1);
        Set("m_iAnimState", 0);
        game.Step(1, 0.1f);
        Assert.Equal(0.1f, animator.Progress, 0.01f);
    }

    [Fact]
    public void A_block_keeps_the_power_hit_state_until_it_is_released()
    {
        Set("m_bBlock", 1);
        Set("m_iAnimState", 305);
        game.Wait(2);
        Assert.Equal(Tag(305), animator.CurrentTag);
        Set("m_bBlock", 0);
        game.Step();
        Assert.Equal(Tag(0), animator.CurrentTag);
    }

    [Fact]
    public void A_dead_pose_survives_disabling_the_animator_but_not_reactivating_the_object()
    {
        Set("m_iAnimState", 400);
        game.Wait(1);
        animator.Enabled = false;
        animator.Enabled = true;
        game.Step();
        Assert.Equal((Tag(410), -4f), (animator.CurrentTag, Arm));

        figure.SetActive(false);
        figure.SetActive(true);
        game.Step();
        Assert.Equal((Tag(0), 0f), (animator.CurrentTag, Arm));
    }

    [Fact]
    public void A_clip_player_stops_on_its_last_pose()
    {
        var player = game.Make("<model src='figure' play='die' speed='2'/>").Get<ClipPlayer>()!;
        game.Step(1, 0.125f);
        Assert.Equal((true, -2f), (player.IsPlaying, player.Owner.FindDescendant("arm")!.LocalPosition.X));
        game.Step(1, 0.2f);
        Assert.Equal((false, -4f), (player.IsPlaying, player.Owner.FindDescendant("arm")!.LocalPosition.X));
        Assert.False(player.Play("missing"));
    }

    [Theory]
    [InlineData("0 0 0 1; 1 1 1 0", 0.25f, 0.25f)]
    [InlineData("0 0.3 1 0; 1 -0.3 0 1", 0.25f, 0.20625f)]
    [InlineData("0 0 0 2; 4 8 2 0", 1, 2)]
    [InlineData("0 0.3 1 0; 1 -0.3 0 1", -1, 0.3f)]
    [InlineData("0 0.3 1 0; 1 -0.3 0 1", 2, -0.3f)]
    public void A_curve_interpolates_with_its_slopes_and_is_constant_outside_its_keys(
        string keys,
        float time,
        float value
    ) => Assert.Equal(value, Curve.Parse(keys).Evaluate(time), 1e-5f);

    [Theory]
    [InlineData("<way to='b'/>", "no state \"b\"")]
    [InlineData("<way to='a' when='x=1'/>", "no parameter \"x\"")]
    [InlineData("<state name='b' lop='true'/>", "no \"lop\"")]
    [InlineData("<state name='a'/>", "two states")]
    public void A_mistake_in_an_animation_graph_reports_its_line(string element, string message)
    {
        var mistake = Assert.Throws<XmlException>(() =>
            AnimatorGraph.FromXml(Encoding.UTF8.GetBytes($"<graph>\n<state name='a'/>\n{element}</graph>"))
        );
        Assert.Equal(3, mistake.LineNumber);
        Assert.Contains(message, mistake.Message);
    }

    private static int Tag(int state) => NameHash.Of($"{state}");

    private void Set(string parameter, float value) => animator.SetFloat(NameHash.Of(parameter), value);

    private sealed class Unit : Component
    {
        public List<int> Seen { get; } = [];

        public List<string> Notes { get; } = [];

        protected override void OnLateFrame()
        {
            var animator = Owner.Get<Animator>()!;
            int active = States.Single(state =>
                Tag(state) == (animator.IsFading ? animator.NextTag : animator.CurrentTag)
            );
            if (Seen.Count > 0 && Seen[^1] == active)
                return;
            Seen.Add(active);
            animator.SetInt(NameHash.Of("m_iAnimState"), -1);
        }

        private void Note(string text) => Notes.Add(text);

        private void Note(int number) => Notes.Add($"number {number}");

        private void Note(SceneObject template) => Notes.Add($"template {template.Name}");

        private IEnumerator Later()
        {
            yield return null;
            Notes.Add("routine");
        }
    }
}
