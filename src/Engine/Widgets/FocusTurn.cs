namespace Orvane.Engine;

/// <summary>For controls that the focus frame should visit otherwise than in reading order.</summary>
public sealed class FocusTurn : Component
{
    /// <summary>The frame begins with the controls below zero, and comes to those above zero last.</summary>
    public int Turn { get; set; }

    /// <summary>
    /// The frame begins here where nothing answers to Enter, or only with a refusal. Without a frame, Enter takes this if nothing else
    /// wants it.
    /// </summary>
    public bool IsStart { get => field && Sign.OrNone()?.ActiveInTree != false; set; }

    /// <summary>What marks a choice that is yet to be made: the frame begins here only while it is shown.</summary>
    public SceneObject? Sign { get; set; }

    /// <summary>A choice is yet to be made here, before anything else.</summary>
    internal bool IsDue => IsStart && Sign.Exists();

    /// <summary>What lies below is a road: Tab, Right and Left follow it as it was laid, wherever it winds.</summary>
    public bool IsRoad { get; set; }

    /// <summary>What lies below stands beside what the keys are for, and takes them only while the player is busy there.</summary>
    public bool IsAside { get; set; }

    /// <summary>What the player has been busy with lies there now. If he goes by the focus frame, that comes along.</summary>
    public static void Follow(SceneObject control) => Ui.Current.Keyboard.Follow(control);

    /// <summary>What the player wants to go on with lies there now, and is opened for him.</summary>
    public static void Open(SceneObject control) => Ui.Current.Keyboard.Open(control);

    internal static int Of(in Spot spot) => spot.Source.Owner.FindAbove<FocusTurn>().OrNone()?.Turn ?? 0;
}
