namespace Orvane.Game;

/// <summary>Notification icons in the top right corner of menu screens.</summary>
[Flags]
public enum KQ_RightTopNotify
{
    none = 0,
    friend = 1,
    storagebox = 2,
}
