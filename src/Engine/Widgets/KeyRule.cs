namespace Orvane.Engine;

/// <summary>
/// Decides whether a key has its normal effect. The player may not have meant it for the control that it would click.
/// </summary>
/// <param name="target">The control that the key would click, or null if the key is for the game.</param>
/// <param name="endsText">True if the player was writing a text until this key.</param>
internal delegate KeyEffect KeyRule(Key key, SceneObject? target, bool endsText);

internal enum KeyEffect
{
    /// <summary>The key clicks its target. Without a target, the game gets the key.</summary>
    Normal,

    /// <summary>The key clicks nothing, but the game gets it.</summary>
    OnlyGame,

    Nothing,
}
