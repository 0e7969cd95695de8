namespace Orvane.Content;

/// <summary>
/// Finds pictures of keyboard keys without a <see cref="Keycap"/>. Such a picture always shows the same key, even if
/// the player has chosen another key or uses a gamepad.
/// </summary>
internal static class KeycapCheck
{
    /// <summary>Returns a message for each picture of a key without a Keycap.</summary>
    public static IEnumerable<string> FindMistakes(SceneObject layout) =>
        from sprite in layout.FindAll<Sprite>(alsoInactive: true)
        where sprite.SpriteName == "keycap" && !sprite.Owner.Get<Keycap>().Exists()
        select $"\"{sprite.Owner.Name}\" shows the same key to all players: use a <keycap> instead";
}
