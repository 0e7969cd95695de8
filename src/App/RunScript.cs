using Orvane.Game;

namespace Orvane.App;

/// <summary>
/// Controls automatic runs for the options --until, --visit, --frames and --picture. The script plays until a scene is
/// open or a stage is won, then opens more scenes, waits for some frames and ends the game. Without these options it
/// does nothing.
/// </summary>
internal sealed class RunScript
{
    // Number of frames before a picture is taken, unless --frames says something else.
    private const int FramesBeforePicture = 60;

    // The value of --until that waits for a victory instead of a scene.
    private const string Victory = "victory";

    private const float MaxSecondsUntilGoal = 240;
    private const float SecondsPerVisit = 1.5f;
    private const float SecondsBetweenKeyPresses = 0.5f;

    // The scene to reach, or Victory. Null if the script doesn't have to play.
    private readonly string? goal;
    private readonly string nickname;
    private readonly Queue<string> scenesToVisit;
    private string? visitedScene;
    private float visitEndsAt;
    private int framesLeft;
    private bool isGoalReached;
    private float nextKeyPressAt;
    private int errorCount;

    /// <summary>Reads the options, and begins to count errors in the log.</summary>
    public RunScript(Options options)
    {
        goal = options.Until;
        isGoalReached = goal == null;
        IsScripted = goal != null || options.Frames != null || options.Picture != null;
        framesLeft = options.Frames ?? (options.Picture == null ? 0 : FramesBeforePicture);
        nickname = options.Profile == new Options().Profile ? "Guest" : options.Profile;

        // Each scene is opened from the town.
        scenesToVisit = new Queue<string>(
            options.Visits.SelectMany(scene => (string[])[scene, KQ_Constant.m_strSceneTown])
        );
        Client.Current.Log.Written += CountError;
    }

    /// <summary>True if the game runs without a player.</summary>
    public bool IsScripted { get; }

    /// <summary>Runs in every frame. Returns false if the game must end.</summary>
    public bool Update()
    {
        if (!isGoalReached)
            isGoalReached = CheckGoal();

        if (isGoalReached)
        {
            bool isVisiting = VisitScenes();
            if (isVisiting || !IsScripted)
                return true;

            framesLeft--;
            return framesLeft > 0;
        }

        if (Time.UnscaledNow >= nextKeyPressAt)
        {
            nextKeyPressAt = Time.UnscaledNow + SecondsBetweenKeyPresses;
            PlayOn();
        }

        return Time.UnscaledNow < MaxSecondsUntilGoal;
    }

    /// <summary>
    /// Returns the exit code of the program: 1 if a scene was not reached, or if an automatic run has logged errors.
    /// </summary>
    public int GetExitCode()
    {
        string? missedScene = FindMissedScene();
        if (missedScene != null)
        {
            var texts = Ui
                .Current.Canvas.Widgets.ToArray()
                .Select(placed => placed.Widget)
                .OfType<Label>()
                .Select(label => label.PlainText);
            Console.Error.WriteLine(
                $"The game never reached \"{missedScene}\". It stands in \"{Scenes.Current}\": "
                    + string.Join(" | ", texts)
            );
            return 1;
        }

        return IsScripted && errorCount > 0 ? 1 : 0;
    }

    private static KQ_PlayUI? FindStage() => (KQ_UIBase.a_vCurrentUI.OrNull() as KQ_PlayUI).OrNull();

    private void CountError(LogLevel level, string message)
    {
        if (level != LogLevel.Error)
            return;

        // Other threads log, too.
        Interlocked.Increment(ref errorCount);
        Console.Error.WriteLine(message);
    }

    private bool CheckGoal()
    {
        if (Scenes.Current == goal)
            return true;

        // The result window also opens after a death.
        bool hasWon = FindStage()?.a_vResultUI.OrNull() is { a_bDieUI: false };
        return goal == Victory && hasWon;
    }

    /// <summary>
    /// Presses Enter on whatever is open, answers the questions of a new player, and fights automatically.
    /// </summary>
    private void PlayOn()
    {
        // Answers the question for a nickname. Elsewhere, typed letters have no effect.
        InputQueue.Current.Type(nickname);
        FindStage()?.a_vGamePanel.OrNull()?.OnSwitchAutoPlay(KQ_AutoPlayType.use_active);

        // If there are already players on this computer, Enter would continue as the last of them.
        var popups = KQ_UIBase.a_vCurrentUI.OrNull()?.a_vPopupUIs.OrNull();
        foreach (var choice in popups?.FindAll<PlayerChoiceCtrl>() ?? [])
            choice.ChooseNewPlayer();

        InputQueue.Current.KeyDown(Key.Enter);
        InputQueue.Current.KeyUp(Key.Enter);
    }

    private string? FindMissedScene()
    {
        if (!isGoalReached)
            return goal;

        return Scenes.Current == visitedScene ? null : visitedScene;
    }

    /// <summary>
    /// Opens the scenes of --visit one after the other. Returns true while there is something left to visit. Returns
    /// false at the end, and also if a scene has not opened or was left too early, which ends the run.
    /// </summary>
    private bool VisitScenes()
    {
        // The time of a visit begins when the scene has finished loading.
        if (KQ_ResMGR.a_inst.a_bIsSwitching)
            visitEndsAt = Time.UnscaledNow + SecondsPerVisit;

        if (visitedScene != null)
        {
            if (Time.UnscaledNow < visitEndsAt)
                return true;

            if (Scenes.Current != visitedScene)
                return false;
        }

        if (!scenesToVisit.TryDequeue(out string? nextScene))
            return false;

        visitedScene = nextScene;
        visitEndsAt = Time.UnscaledNow + SecondsPerVisit;
        KQ_ResMGR.a_inst.LoadScene(nextScene);
        return true;
    }
}
