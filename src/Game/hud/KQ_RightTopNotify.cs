namespace Orvane.Game;

/// <summary>The notices at the top right of menu screens.</summary>
[Flags]
public enum KQ_RightTopNotify
{
    none = 0,
    friend = 1,
    storagebox = 2,
}
