namespace Orvane.Engine.Tests;

public sealed class SequencerTests : IDisposable
{
    private readonly TestClient game = new();
    private readonly SceneObject stage;
    private readonly Sequencer sequencer;
    private readonly List<string> notes = [];

    public SequencerTests()
    {
        stage = game.Make(
            """
            <object>
              <camera name="camera" id="camera" position="0 9 0" />
              <object name="panel" id="panel" />
              <object name="sequence" position="100 0 0">
                <Sequencer Length="2"><Events><entry At="0" /><entry At="1.5" /></Events></Sequencer>
                <ActorTrack Actor="#camera">
                  <Keys>
                    <entry At="0" FieldOfView="60" />
                    <entry At="1" Position="4 0 0" Euler="0 90 0" FieldOfView="20" Smooth="false" />
                  </Keys>
                </ActorTrack>
                <MultiActorTrack Actors="none #panel"><Cues><entry At="0.5" Call="SetActive(false)" /></Cues>
                </MultiActorTrack>
              </object>
            </object>
            """
        );
        sequencer = stage.Find<Sequencer>()!;
        sequencer.Events[0].Calls.Add(new Callback(notes, nameof(notes.Add), "first"));
        sequencer.Events[1].Calls.Add(new Callback(notes, nameof(notes.Add), "second"));
        sequencer.OnEnd.Add(new Callback(notes, nameof(notes.Add), "end"));
    }

    public void Dispose() => game.Dispose();

    [Fact]
    public void Cutscene_actors_follow_their_tracks_and_return_to_their_state_at_the_end()
    {
        var (camera, panel) = (stage.Find<Camera>()!, stage.FindChild("panel")!);
        sequencer.Play();
        game.Step(3, 0.25f);
        Near.Equal(new Vector3(103, 0, 0), camera.Owner.Position);
        Assert.Equal(67.5f, camera.Owner.Euler.Y, 0.01f);
        Assert.Equal((30f, false), (camera.FieldOfView, panel.Active));

        game.Step(10, 0.25f);
        Assert.Equal(["first", "second", "end"], notes);
        Assert.Equal((new Vector3(0, 9, 0), 42f, true), (camera.Owner.Position, camera.FieldOfView, panel.Active));
    }

    [Theory]
    [InlineData("Stop()")]
    [InlineData("DestroyNow()")]
    public void A_sequence_stopped_by_its_own_event_ends_once_and_runs_no_more_events(string how)
    {
        sequencer.Events[0].Calls.Add(new Callback(NamedCall.Parse(how), nameof(NamedCall.SendTo), sequencer.Owner));
        sequencer.Play();
        game.Step(3, 5);
        sequencer.Stop();
        Assert.Equal(["first", "end"], notes);
    }

    [Theory]
    [InlineData(true, 1)]
    [InlineData(false, 0)]
    public void Only_a_sequence_on_real_time_runs_while_the_time_scale_is_zero(bool realTime, float position)
    {
        (sequencer.RealTime, Time.Scale) = (realTime, 0);
        sequencer.Play();
        game.Step(4, 0.25f);
        Assert.Equal(position, sequencer.Position);
    }
}
