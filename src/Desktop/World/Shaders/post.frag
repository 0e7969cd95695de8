in vec2 vUv;
out vec4 result;

uniform sampler2D picture;
uniform sampler2D halo;

// xy: the distance between samples. z: the brightness on screen from which a pixel shines.
uniform vec4 look[1];

vec3 glowing(vec2 offset) {
    vec4 c = texture(picture, vUv + offset * look[0].xy);
    return c.rgb * min(c.a + smoothstep(look[0].z, 1.0, min(c.r, min(c.g, c.b))) * 0.35, 1.0);
}

vec3 at(float x, float y) { return texture(picture, vUv + look[0].xy * vec2(x, y)).rgb; }

vec3 row(float y) {
    return at(0.0, y) * 0.227 + (at(1.385, y) + at(-1.385, y)) * 0.316 + (at(3.231, y) + at(-3.231, y)) * 0.0703;
}

void main() {
#if defined(GATHER)
    result = vec4((glowing(vec2(-1.0, -1.0)) + glowing(vec2(1.0, -1.0)) + glowing(vec2(-1.0, 1.0)) + glowing(vec2(1.0, 1.0))) * 0.25, 1.0);
#elif defined(BLUR)
    result = vec4(row(0.0) * 0.227 + (row(1.385) + row(-1.385)) * 0.316 + (row(3.231) + row(-3.231)) * 0.0703, 1.0);
#elif defined(MERGE)
    // The corners of the picture are darkened here as well, where pixels are few: alpha says how much of it stays.
    float stays = 1.0 - smoothstep(0.35, 0.95, length((vUv - 0.5) * vec2(1.05, 1.15))) * 0.42;
    result = vec4(min(texture(picture, vUv).rgb * 0.7 + texture(halo, vUv).rgb, 1.0) * stays, stays);
#else
#ifdef EXACT
    vec3 seen = texelFetch(picture, ivec2(gl_FragCoord.xy), 0).rgb;
#else
    vec3 seen = texture(picture, vUv).rgb;
#endif
    vec4 shine = texture(halo, vUv);
    result = vec4(seen * (shine.a - shine.rgb) + shine.rgb, 1.0);
#endif
}
