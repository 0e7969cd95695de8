namespace Orvane.Game;

/// <summary>The player's answer to the request for a review.</summary>
public enum KQ_FeedbackFlag
{
    DontTry = 0,
    AfterWards = 1,
    Complete = 2,
}
