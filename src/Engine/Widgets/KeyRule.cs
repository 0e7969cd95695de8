namespace Orvane.Engine;

/// <summary>Decides what a key does that would click a control.</summary>
/// <param name="target">The control, or null if the key is for the game.</param>
/// <param name="endsText">True if the player was writing a text until this key.</param>
internal delegate KeyEffect KeyRule(Key key, SceneObject? target, bool endsText);

/// <summary>What a key does that would click a control.</summary>
internal enum KeyEffect
{
    /// <summary>The key clicks the control. If there is none, the game gets the key.</summary>
    Click,

    /// <summary>The key clicks nothing, but the game gets it.</summary>
    OnlyGame,

    /// <summary>The key is ignored, and the game does not get it either.</summary>
    Nothing,
}
