using Orvane.Game;

namespace Orvane.App;

/// <summary>
/// Ends a run that nobody watches: after so many frames, or once its goal is reached and its visits are made.
/// </summary>
internal sealed class RunScript
{
    private const int FramesToAPicture = 60;
    private const string Victory = "victory";
    private const float SecondsToAScene = 240;
    private const float SecondsOfAVisit = 1.5f;
    private const float SecondsBetweenPresses = 0.5f;

    private readonly string? goal;
    private readonly string name;
    private readonly Queue<string> visits;
    private string? visited;
    private float nextVisit;
    private int framesLeft;
    private bool arrived;
    private float nextPress;
    private int errors;

    public RunScript(Options options)
    {
        goal = options.Until;
        visits = new(options.Visits.SelectMany(scene => (string[])[scene, KQ_Constant.m_strSceneTown]));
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
        var stage = KQ_UIBase.a_vCurrentUI.OrNull() as KQ_PlayUI;
        arrived |=
            Scenes.Current == goal || goal == Victory && stage.OrNull()?.a_vResultUI.OrNull() is { a_bDieUI: false };
        if (arrived)
            return Visits() || !IsScripted || --framesLeft > 0;
        if (Time.UnscaledNow >= nextPress)
        {
            nextPress = Time.UnscaledNow + SecondsBetweenPresses;

            // A new player is asked for a nickname; anywhere else the letters go nowhere.
            InputQueue.Current.Type(name);
            stage.OrNull()?.a_vGamePanel.OrNull()?.OnSwitchAutoPlay(KQ_AutoPlayType.use_active);

            // Where others play on this machine, Enter would go on as the last of them.
            foreach (
                var choice in KQ_UIBase.a_vCurrentUI.OrNull()?.a_vPopupUIs.OrNull()?.FindAll<PlayerChoiceCtrl>() ?? []
            )
            {
                choice.ChooseNewPlayer();
            }

            InputQueue.Current.KeyDown(Key.Enter);
            InputQueue.Current.KeyUp(Key.Enter);
        }

        return Time.UnscaledNow < SecondsToAScene;
    }

    /// <summary>The program's exit code.</summary>
    public int Verdict()
    {
        string? missed =
            !arrived ? goal
            : Scenes.Current != visited ? visited
            : null;
        if (missed != null)
        {
            var texts = Ui
                .Current.Canvas.Widgets.ToArray()
                .Select(placed => placed.Widget)
                .OfType<Label>()
                .Select(label => label.PlainText);
            Console.Error.WriteLine(
                $"The game never reached \"{missed}\". It stands in \"{Scenes.Current}\": {string.Join(" | ", texts)}"
            );
        }

        return missed != null || IsScripted && errors > 0 ? 1 : 0;
    }

    /// <summary>False when all have been seen, or when one has not come or has not stayed.</summary>
    private bool Visits()
    {
        if (KQ_ResMGR.a_inst.a_bIsSwitching)
            nextVisit = Time.UnscaledNow + SecondsOfAVisit;
        if (visited != null && Time.UnscaledNow < nextVisit)
            return true;
        if (visited != null && Scenes.Current != visited || !visits.TryDequeue(out string? next))
            return false;
        KQ_ResMGR.a_inst.LoadScene(visited = next);
        nextVisit = Time.UnscaledNow + SecondsOfAVisit;
        return true;
    }
}
