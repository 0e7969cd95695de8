namespace Orvane.Engine.Tests;

/// <summary>
/// Tests a cutscene of two seconds. The camera moves from x = 0 to x = 4 within the first second, turns by 90 degrees,
/// and zooms in. After half a second, a panel disappears. Two events write "first" and "second" into the log, and the
/// end writes "end".
/// </summary>
public sealed class SequencerTests : IDisposable
{
    private readonly TestClient game = new();
    private readonly Sequencer cutscene;
    private readonly Camera camera;
    private readonly SceneObject panel;
    private readonly List<string> log = [];

    public SequencerTests()
    {
        var stage = game.CreateFromLayout(
            """
            <object>
              <camera name="camera" id="camera" position="0 9 0" />
              <object name="panel" id="panel" />
              <object name="cutscene" position="100 0 0">
                <Sequencer Length="2"><Events><entry At="0" /><entry At="1.5" /></Events></Sequencer>
                <ActorTrack Actor="#camera">
                  <Keys>
                    <entry At="0" FieldOfView="60" />
                    <entry At="1" Position="4 0 0" Euler="0 90 0" FieldOfView="20" Smooth="false" />
                  </Keys>
                </ActorTrack>
                <MultiActorTrack Actors="none #panel">
                  <Cues><entry At="0.5" Call="SetActive(false)" /></Cues>
                </MultiActorTrack>
              </object>
            </object>
            """
        );
        cutscene = stage.Find<Sequencer>()!;
        camera = stage.Find<Camera>()!;
        panel = stage.FindChild("panel")!;
        cutscene.Events[0].Calls.Add(new Callback(log, nameof(log.Add), "first"));
        cutscene.Events[1].Calls.Add(new Callback(log, nameof(log.Add), "second"));
        cutscene.OnEnd.Add(new Callback(log, nameof(log.Add), "end"));
    }

    public void Dispose() => game.Dispose();

    [Fact]
    public void A_cutscene_moves_turns_and_zooms_the_camera()
    {
        // Wherever the camera was before, it begins at the position of the cutscene.
        var start = cutscene.Owner.Position;

        // Within a second, it moves 4 metres along x, turns by 90 degrees, and zooms in from 60 to 20 degrees.
        cutscene.Play();
        game.Step(frames: 2, secondsPerFrame: 0.25f);

        // After half a second, each value is half way.
        Near.Equal(start + new Vector3(2, 0, 0), camera.Owner.Position);
        Assert.Equal(45, camera.Owner.Euler.Y, 0.01f);
        Assert.Equal(40, camera.FieldOfView);
    }

    [Fact]
    public void A_cutscene_can_hide_an_object_at_a_given_time()
    {
        cutscene.Play();
        Assert.True(panel.Active);

        game.Step(frames: 2, secondsPerFrame: 0.25f);

        Assert.False(panel.Active);
    }

    [Fact]
    public void At_the_end_of_a_cutscene_its_actors_are_as_they_were_before()
    {
        var oldPosition = camera.Owner.Position;
        float oldFieldOfView = camera.FieldOfView;

        cutscene.Play();
        game.Step(frames: 10, secondsPerFrame: 0.25f);

        Assert.False(cutscene.IsPlaying);
        Assert.Equal(oldPosition, camera.Owner.Position);
        Assert.Equal(oldFieldOfView, camera.FieldOfView);
        Assert.True(panel.Active);
    }

    [Fact]
    public void A_cutscene_runs_its_events_in_order_and_then_reports_its_end()
    {
        cutscene.Play();
        game.Step(frames: 10, secondsPerFrame: 0.25f);

        Assert.Equal(["first", "second", "end"], log);
    }

    [Fact]
    public void A_cutscene_that_stops_at_its_first_event_does_not_run_the_second_one()
    {
        // The first event now also stops the cutscene.
        cutscene.Events[0].Calls.Add(new Callback(cutscene, nameof(cutscene.Stop)));

        cutscene.Play();
        // The first of these frames is so long that both events are due.
        game.Step(frames: 3, secondsPerFrame: 5);

        Assert.Equal(["first", "end"], log);
    }

    [Fact]
    public void A_cutscene_that_is_destroyed_at_its_first_event_does_not_run_the_second_one()
    {
        // The first event now also destroys the cutscene. Even then, its end must be reported.
        cutscene.Events[0].Calls.Add(new Callback(cutscene.Owner, nameof(SceneObject.DestroyNow)));

        cutscene.Play();
        game.Step(frames: 3, secondsPerFrame: 5);
        // The cutscene has ended already, so this must not report another end.
        cutscene.Stop();

        Assert.Equal(["first", "end"], log);
    }

    [Fact]
    public void A_cutscene_that_is_stopped_twice_reports_its_end_only_once()
    {
        cutscene.Play();

        cutscene.Stop();
        cutscene.Stop();
        game.Step();

        Assert.Equal(["end"], log);
    }

    [Fact]
    public void A_cutscene_stands_still_while_the_time_scale_is_zero()
    {
        Time.Scale = 0;

        cutscene.Play();
        game.Step(frames: 1, secondsPerFrame: 1);

        // The position is the time that has been played.
        Assert.Equal(0, cutscene.Position);
    }

    [Fact]
    public void A_cutscene_on_real_time_continues_while_the_time_scale_is_zero()
    {
        cutscene.RealTime = true;
        Time.Scale = 0;

        cutscene.Play();
        game.Step(frames: 1, secondsPerFrame: 1);

        Assert.Equal(1, cutscene.Position);
    }
}
