namespace Orvane.Game;

/// <summary>The player's answer when the game asks for a review.</summary>
public enum KQ_FeedbackFlag
{
    /// <summary>The player has not been asked yet.</summary>
    DontTry = 0,

    /// <summary>The player wants to be asked again later.</summary>
    AfterWards = 1,

    /// <summary>The player has gone to the store or does not want to be asked again.</summary>
    Complete = 2,
}
