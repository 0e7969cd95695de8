using System.Runtime.InteropServices;

namespace Orvane.Desktop.Tests;

[Collection("window")]
public sealed class MusicTests
{
    [Fact]
    public void The_games_compressed_music_reaches_the_stream_as_plain_samples_that_can_be_heard()
    {
        using var game = new TestClient();
        var piece = Bundle.Open(Path.Combine(Repository.BuiltContent, "Assets", "sound")).Load<SoundClip>("music_start")!;

        short[] words = MemoryMarshal.Cast<byte, short>(MusicPlayer.Streamable(piece)).ToArray();

        const int encoding = 10, bitsASample = 17, firstSample = 22;
        Assert.Equal((1, 16), (words[encoding], words[bitsASample]));
        Assert.InRange(words.Length * 2f / piece.Bytes.Length, 3.9f, 4);
        Assert.InRange(words.Skip(firstSample).Average(sample => Math.Abs((int)sample)), 300, 10000);
    }
}
