namespace Orvane.Game;

/// <summary>Error codes with which the service refuses to deliver a mail or to send gold.</summary>
public static class MailErrorCode
{
    // Collecting a mail.
    public const int MailNotFound = -3;
    public const int NoRoom = -4;
    public const int InvalidChoice = -5;
    public const int WrongClass = -6;
    public const int BagFull = -7;

    // Sending gold.
    public const int LevelTooLow = -10;
    public const int NotEnoughGold = -17;

    /// <summary>The sender or the receiver can't pay the fee for sent gold.</summary>
    public const int NotEnoughOdin = -18;
}
