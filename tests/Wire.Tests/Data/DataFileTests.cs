namespace Orvane.Wire.Tests;

/// <summary>
/// Tests the files in which the game stores its data and settings, and the patch files that it downloads.
/// </summary>
public sealed class DataFileTests : IDisposable
{
    // The first byte of a stored value says how the rest is written.
    private const byte Text = 3;
    private const byte Integer = 4;
    private const byte Double = 5;
    private const byte Boolean = 6;
    private const byte Float = 7;

    // Created with other implementations of BZip2, PBKDF2 and AES, for the name "Config.quib".
    private const string ForeignFile =
        "RcV3fIT5+Kbk4WUAYX6iqQOA4eUMKsK9sBPcpk8AX4zA1M7GeFfPgtWZJ1XN3nAfhnqYxc5jjWa4MMy4Q+PGfupHaZUcrzfIBkZGJBkuY+FbK9"
        + "w1K7+NgNNMgnP0ICxkN4YNACNUUi26QZjVyRChrvAZdEn7MJSNvcTm5qFQiVc=";

    private const string ForeignDocument = """{"Language":"RW5nbGlzaA==","rows":["1234","1.5"]}""";

    private readonly string folder = Directory.CreateTempSubdirectory("orvane-").FullName;

    public void Dispose() => Directory.Delete(folder, recursive: true);

    [Fact]
    public void A_file_from_other_software_can_be_read()
    {
        // Other software has written this document to a file with the name "Config.quib".
        var download = new Download("https://host/a/b/Config.quib", Convert.FromBase64String(ForeignFile));

        Assert.Equal(ForeignDocument, KQ_JSONCtrl.LoadFromWWW(download).ToString());
    }

    [Fact]
    public void A_renamed_file_cannot_be_read()
    {
        // The file is valid, but its name was "Config.quib". The name is a part of the key with which it is encrypted.
        var download = new Download("https://host/Other.quib", Convert.FromBase64String(ForeignFile));

        Assert.Throws<InvalidDataException>(() => KQ_JSONCtrl.LoadFromWWW(download));
    }

    [Fact]
    public void A_saved_file_is_packed_like_those_of_other_software()
    {
        string path = Path.Combine(folder, "Config.quib");

        KQ_JSONCtrl.SaveToFile(path, JsonNode.Parse(ForeignDocument)!);

        // Other software expects the format BZip2. Such files begin with "BZh", and the 9 stands for the largest block
        // size.
        byte[] packed = DecodeBase64(Encryptor.DecryptToByte(path, "Config.quib")!);
        Assert.StartsWith("BZh9", System.Text.Encoding.ASCII.GetString(packed));
    }

    [UnixFact("A file there is not replaced while it is open")]
    public void Saving_replaces_a_file_while_another_program_still_reads_the_old_one()
    {
        string path = Path.Combine(folder, "Config.quib");
        File.WriteAllText(path, "old");
        using var openFile = new StreamReader(
            new FileStream(path, FileMode.Open, FileAccess.Read, FileShare.ReadWrite | FileShare.Delete)
        );

        KQ_JSONCtrl.SaveToFile(path, JsonNode.Parse(ForeignDocument)!);

        Assert.Equal("old", openFile.ReadToEnd());
        Assert.Equal(ForeignDocument, KQ_JSONCtrl.LoadFromFile(path).ToString());

        // No temporary file is left.
        Assert.Equal([path], Directory.GetFiles(folder));
    }

    /// <summary>On Windows, a file cannot be replaced while it is open.</summary>
    [Fact]
    public async Task A_file_that_is_constantly_being_read_can_still_be_written()
    {
        string path = Path.Combine(folder, "running");
        AtomicFile.Write(path, [0]);
        using var end = new CancellationTokenSource();
        // Read the file again and again, like another program.
        var reading = Task.Run(() =>
        {
            while (!end.IsCancellationRequested)
            {
                _ = Record.Exception(() => File.ReadAllBytes(path));
                Thread.Sleep(1);
            }
        });

        for (byte value = 1; value <= 100; value++)
            AtomicFile.Write(path, [value]);

        end.Cancel();
        await reading;
        Assert.Equal([100], File.ReadAllBytes(path));
    }

    [Fact]
    public void Only_old_temporary_files_of_the_game_are_removed()
    {
        var now = DateTime.UtcNow;
        string unfinishedWrite = CreateFile($"sound.{Guid.NewGuid():N}.tmp", minutesAgo: 9);
        string currentWrite = CreateFile($"ui.{Guid.NewGuid():N}.tmp", minutesAgo: 0);
        string fileOfAnotherProgram = CreateFile("notes.tmp", minutesAgo: 9);
        string finishedFile = CreateFile("sound", minutesAgo: 9);

        // A write that began more than a minute ago will never be finished.
        AtomicFile.RemoveLeftovers(folder, olderThanUtc: now.AddMinutes(-1));

        Assert.False(File.Exists(unfinishedWrite));
        Assert.True(File.Exists(currentWrite));
        Assert.True(File.Exists(fileOfAnotherProgram));
        Assert.True(File.Exists(finishedFile));

        string CreateFile(string name, int minutesAgo)
        {
            string path = Path.Combine(folder, "Assets", name);
            AtomicFile.Write(path, []);
            File.SetLastWriteTimeUtc(path, now.AddMinutes(-minutesAgo));
            return path;
        }
    }

    [Theory]
    // The bytes are given in hexadecimal, and begin with the lowest one.
    [InlineData("12", Integer, "0C000000")]
    [InlineData("2147483647", Integer, "FFFFFF7F")]
    [InlineData("2147483648", Double, "000000000000E041")]
    [InlineData("1.5", Float, "0000C03F")]
    [InlineData("0.123456789", Double, "5F633937DD9ABF3F")]
    [InlineData("true", Boolean, "01")]
    public void Numbers_and_booleans_are_stored_in_the_smallest_type_that_holds_them(
        string value,
        byte type,
        string bytes
    )
    {
        // The computer of the player has a decimal comma, which must change nothing.
        using var culture = new CommaCulture();

        byte[] stored = TagForm.Write(JsonNode.Scalar(value));

        Assert.Equal(type, stored[0]);
        Assert.Equal(bytes, Convert.ToHexString(stored.AsSpan(1)));
        Assert.Equal(value, TagForm.Read(stored).Text);
    }

    /// <summary>Read as a number, "012" would come back as "12".</summary>
    [Theory]
    [InlineData("012")]
    [InlineData("1.0")]
    [InlineData("1,5")]
    [InlineData("True")]
    [InlineData("")]
    public void A_value_that_is_not_spelt_like_a_number_of_the_game_is_stored_as_text(string value)
    {
        // The computer of the player has a decimal comma, which must change nothing.
        using var culture = new CommaCulture();

        byte[] stored = TagForm.Write(JsonNode.Scalar(value));

        // A text is stored as its type, its length and its letters.
        Assert.Equal([Text, (byte)value.Length, .. System.Text.Encoding.ASCII.GetBytes(value)], stored);
        Assert.Equal(value, TagForm.Read(stored).Text);
    }

    [Fact]
    public void A_text_of_more_than_127_bytes_is_stored_with_a_length_of_two_bytes()
    {
        string text = new('é', 100);

        byte[] stored = TagForm.Write(JsonNode.Scalar(text));

        // Each of the 100 letters needs two bytes, so the length is 200, or 0x48 + 128. Each byte of it holds seven
        // bits, and 0x80 says that another byte follows.
        Assert.Equal([Text, 0xC8, 1], stored[..3]);
        Assert.Equal(text, TagForm.Read(stored).Text);
    }

    /// <summary>In memory, rows with the same columns share the list of their names.</summary>
    [Fact]
    public void Changing_the_columns_of_a_row_does_not_affect_other_rows()
    {
        const string Table = """[{"a":"1","b":{"a":"0"}},{"a":"3","b":"4"},{"a":"5","b":"6"},{"b":"7","a":"8"}]""";
        var rows = TagForm.Read(TagForm.Write(JsonNode.Parse(Table)!));

        // Add a column to the first row, and remove one from the second.
        rows[0]!["c"] = JsonNode.Scalar("new");
        rows[1]!["a"] = null;

        Assert.Equal("""{"a":"1","b":{"a":"0"},"c":"new"}""", rows[0]!.ToString());
        Assert.Equal("""{"b":"4"}""", rows[1]!.ToString());
        Assert.Equal("""{"a":"5","b":"6"}""", rows[2]!.ToString());
        Assert.Equal("""{"b":"7","a":"8"}""", rows[3]!.ToString());
    }

    /// <summary>The bytes of the last file stay in memory, so that it can be read again quickly.</summary>
    [Fact]
    public void Changing_a_document_does_not_affect_the_next_one_that_is_read_from_the_same_file()
    {
        // "x" is the name of the file, which is needed to decrypt it.
        byte[] file = DataFile.Encode(JsonNode.Parse("""{"a":"1"}""")!, "x");

        DataFile.Decode(file, "x")["a"] = null;

        Assert.Equal("""{"a":"1"}""", DataFile.Decode(file, "x").ToString());
    }

    [Theory]
    // The longest text does not fit into a single block of 900,000 bytes.
    [InlineData(1, 1, 1)]
    [InlineData(700, 1, 600)]
    [InlineData(5_000, 3, 600)]
    [InlineData(1_200_000, 90, 3)]
    public void A_random_text_is_the_same_after_packing_and_unpacking(
        int runCount,
        int differentLetters,
        int longestRun
    )
    {
        // Each run repeats one letter.
        var random = new Random(2);
        var text = new System.Text.StringBuilder();
        for (int run = 0; run < runCount; run++)
        {
            char letter = (char)('!' + random.Next(differentLetters));
            text.Append(letter, repeatCount: 1 + random.Next(longestRun));
        }

        AssertSameAfterPacking(text.ToString());
    }

    /// <summary>Such texts are the hardest to sort, and are packed in a different way.</summary>
    [Theory]
    [InlineData(1)]
    [InlineData(700)]
    [InlineData(5_000)]
    [InlineData(20_000)]
    public void A_text_that_repeats_exactly_is_the_same_after_packing_and_unpacking(int repetitions) =>
        AssertSameAfterPacking(string.Concat(Enumerable.Repeat("ab", repetitions)));

    [Theory]
    // The first byte is the type of the value: 1 is an array, and 3 a text. Its length follows.
    [InlineData("09", "Error deserializing JSON. Unknown tag: 9")]
    [InlineData("01 FFFFFF7F", "cut off")] // An array with 2,147,483,647 elements, all of which are missing.
    [InlineData("03 05 616263", "cut off")] // A text of five letters, of which there are three.
    [InlineData("03 FFFFFFFF0F", "cut off")] // A text with a negative length.
    public void Reading_damaged_bytes_fails_with_the_reason(string bytes, string reason)
    {
        byte[] damaged = Convert.FromHexString(bytes.Replace(" ", ""));

        var failure = Assert.Throws<InvalidDataException>(() => TagForm.Read(damaged));

        Assert.Contains(reason, failure.Message);
    }

    [Fact]
    public void Reading_a_damaged_file_gives_the_right_document_or_an_InvalidDataException()
    {
        var random = new Random(5);
        // Decrypt a valid file. Its content is still packed.
        byte[] packed = DecodeBase64(Encryptor.DecryptByteToByte(Convert.FromBase64String(ForeignFile), "Config.quib"));

        for (int round = 0; round < 300; round++)
        {
            byte[] damaged = [.. packed];
            // Cut off the end of the file, or change one of its bytes.
            if (round % 3 == 0)
                damaged = packed[..random.Next(packed.Length)];
            else
                damaged[random.Next(damaged.Length)] ^= (byte)random.Next(1, 256);

            // Encrypting the damaged bytes again lets the damage reach the unpacking.
            byte[] file = Encryptor.EncryptByteToByte(
                System.Text.Encoding.ASCII.GetBytes(Convert.ToBase64String(damaged)),
                "x"
            );
            var failure = Record.Exception(() => Assert.Equal(ForeignDocument, DataFile.Decode(file, "x").ToString()));
            Assert.True(failure is null or InvalidDataException, $"Round {round}: {failure}");
        }
    }

    [Theory]
    [InlineData("")]
    [InlineData("/")] // The data folder itself.
    [InlineData("/Assets")] // A folder.
    [InlineData("/../escaped")]
    [InlineData("/Assets/../..")]
    [InlineData("-sibling/file")] // A folder beside it, whose name begins in the same way.
    public void A_downloaded_file_can_only_be_unpacked_to_a_file_inside_the_data_folder(string target)
    {
        // The list of downloads says where each file belongs. A wrong list must not change other files of the player.
        string dataFolder = Path.Combine(folder, "data");
        string packed = dataFolder + "/Assets/packed";
        Encryptor.Compress([1], packed, bCompress: true, dataFolder);

        // "Compress" also unpacks files, if bCompress is false.
        Assert.Throws<IOException>(() => Encryptor.Compress(packed, dataFolder + target, bCompress: false, dataFolder));

        // The packed file is still the only one.
        string[] allFiles = Directory.GetFiles(folder, "*", SearchOption.AllDirectories);
        Assert.Equal([Path.GetFullPath(packed)], allFiles);
    }

    [Theory]
    [InlineData(0)]
    [InlineData(2_500_000)]
    public void An_incomplete_download_is_refused_and_the_old_file_stays(int size)
    {
        var bytes = new byte[size];
        new Random(1).NextBytes(bytes);
        string packed = folder + "/packed";
        string target = folder + "/new folder/target";
        // Pack the bytes, and unpack them into a new folder. "Compress" unpacks if bCompress is false.
        Encryptor.Compress(bytes, packed, bCompress: true, folder);
        Encryptor.Compress(packed, target, bCompress: false, folder);

        byte[] complete = File.ReadAllBytes(packed);
        // Unpack the same file again, but without its end.
        foreach (int length in new[] { 0, complete.Length / 2, complete.Length - 1 })
        {
            Assert.Throws<InvalidDataException>(() =>
                Encryptor.Compress(complete[..length], target, bCompress: false, folder)
            );
        }

        Assert.True(bytes.AsSpan().SequenceEqual(File.ReadAllBytes(target)));
        // The refused downloads have left no temporary files.
        Assert.Single(Directory.GetFiles(folder + "/new folder"));
    }

    private static void AssertSameAfterPacking(string text)
    {
        byte[] file = DataFile.Encode(JsonNode.Scalar(text), "x");
        Assert.Equal(text, DataFile.Decode(file, "x").Text);
    }

    private static byte[] DecodeBase64(byte[] letters) =>
        Convert.FromBase64String(System.Text.Encoding.ASCII.GetString(letters));

    private sealed record Download(string? a_strURL, byte[]? a_vBytes) : IDownload
    {
        public JsonNode? GetJSON() => null;
    }
}
