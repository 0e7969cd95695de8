using Orvane.Game;

namespace Orvane.App;

/// <summary>Ends a run that nobody watches: after so many frames, or once a scene is reached or a stage is won.</summary>
internal sealed class RunScript
{
    private const int FramesToAPicture = 60;
    private const string Victory = "victory";
    private const float SecondsToAScene = 240;
    private const float SecondsBetweenPresses = 0.5f;

    private readonly string? goal;
    private readonly string name;
    private int framesLeft;
    private bool arrived;
    private float nextPress;
    private int errors;

    public RunScript(Options options)
    {
        goal = options.Until;
        name = options.Profile == new Options().Profile ? "Guest" : options.Profile;
        arrived = goal == null;
        IsScripted = goal != null || options.Frames != null || options.Picture != null;
        framesLeft = options.Frames ?? (options.Picture == null ? 0 : FramesToAPicture);
        Client.Current.Log.Written += (level, message) =>
        {
            if (level != LogLevel.Error)
                return;
            Interlocked.Increment(ref errors);
            Console.Error.WriteLine(message);
        };
    }

    public bool IsScripted { get; }

    public bool GoesOn()
    {
        var stage = KQ_UIBase.a_vCurrentUI.OrNone() as KQ_PlayUI;
        arrived |= Scenes.Current == goal || goal == Victory && stage.OrNone()?.a_vResultUI.OrNone() is { a_bDieUI: false };
        if (arrived)
            return !IsScripted || --framesLeft > 0;
        if (Time.Running >= nextPress)
        {
            nextPress = Time.Running + SecondsBetweenPresses;

            // A new player is asked for a nickname; anywhere else the letters go nowhere.
            InputFeed.Current.Type(name);
            stage.OrNone()?.a_vGamePanel.OrNone()?.OnSwitchAutoPlay(KQ_AutoPlayType.use_active);
            InputFeed.Current.KeyDown(Key.Enter);
            InputFeed.Current.KeyUp(Key.Enter);
        }

        return Time.Running < SecondsToAScene;
    }

    /// <summary>The program's exit code.</summary>
    public int Verdict()
    {
        if (!arrived)
        {
            var texts = Ui.Current.Canvas.Widgets.ToArray().Select(placed => placed.Widget).OfType<Label>()
                .Select(label => label.PlainText);
            Console.Error.WriteLine($"The game never reached \"{goal}\". It stands in \"{Scenes.Current}\": {string.Join(" | ", texts)}");
        }

        return !arrived || IsScripted && errors > 0 ? 1 : 0;
    }
}
